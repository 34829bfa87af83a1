#include <Vyk/Foundation/Framework.h>

#include <exception>
#include <iostream>

int main(int argc, char**)
{
    try
    {
        const Vyk::ScopedFramework framework;
        Vyk::ScopedFramework::LogVersion(std::cout) << std::endl;
        if (argc == 1) return 0;
        std::cerr << "This version of the framework does not load images yet.\n";
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
    }
    return 1;
}
