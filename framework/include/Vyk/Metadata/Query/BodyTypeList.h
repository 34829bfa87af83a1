#pragma once

/// The camera bodies by maker: MAKER(name, value, bodies...). The first body has the value after the maker's,
/// and so on. Numbers and names are stored in calibration modules and files: only append.
#define VYK_CAMERA_MAKERS(MAKER)                                                                             \
    MAKER(Canon, 1000, Canon1DMkII, Canon1DMkIIN, Canon1DMkIII, Canon1Ds, Canon1DsMkII, Canon10D, Canon20D,  \
          Canon30D, Canon40D, Canon300D, Canon350D, Canon400D, Canon5D, CanonD60, CanonS2IS, Canon1DsMkIII,  \
          Canon450D, CanonG9, Canon1000D, Canon50D, Canon5DMkII, CanonG10, Canon500D, Canon7D, CanonG11,     \
          CanonS90, Canon1DMkIV, Canon550D, Canon60D, CanonS95, CanonG12, Canon600D, Canon1100D, CanonS100,  \
          CanonG1X, Canon5DMkIII, Canon650D, Canon1DX, CanonS110, CanonG15, CanonM, Canon6D, CanonSX50HS,    \
          Canon700D, Canon100D, Canon70D, CanonG16, CanonS120, CanonM2, Canon1200D, CanonG1XMkII,            \
          Canon7DMkII, CanonG7X, CanonSX60HS, Canon5DSR, Canon5DS, Canon750D, Canon760D, CanonM3, CanonG3X,  \
          CanonG5X, CanonG9X, CanonM10, Canon80D, Canon1300D, Canon1DXMk2, CanonG7XMkII, Canon5DMkIV,        \
          CanonM5, Canon77D, Canon800D, CanonM6, CanonG9XMkII, Canon200D, Canon6DMkII, CanonM100,            \
          CanonG1XMkIII, Canon2000D, Canon4000D, CanonR, CanonM50, CanonRP, Canon250D, CanonG7XMkIII,        \
          CanonG5XMkII, Canon90D, CanonM6MkII, CanonM200, Canon1DXMk3, Canon850D, CanonR6, CanonR5,          \
          CanonM50MkII, CanonRa, CanonR3, CanonR5C, CanonR7, CanonR10, CanonR6MkII, CanonR8, CanonR50,       \
          CanonR100)                                                                                         \
    MAKER(Nikon, 2000, NikonD2H, NikonD2X, NikonD2Xs, NikonD50, NikonD70, NikonD70s, NikonD100, Nikon5200,   \
          Nikon8800, NikonD200, NikonD80, NikonD40, NikonD40X, NikonD300, NikonD3, NikonD60, NikonD700,      \
          NikonD90, NikonD3X, NikonD5000, NikonD300s, NikonD3000, NikonD3S, NikonD3100, NikonP7000,          \
          NikonD7000, RGBCustom, NikonD5100, NikonP7100, Nikon1V1, Nikon1J1, NikonD4, NikonD800, NikonD800E, \
          NikonD3200, NikonD600, Nikon1J2, Nikon1V2, NikonD5200, Nikon1J3, NikonP7700, NikonD7100, NikonA,   \
          NikonP330, NikonD610, NikonP7800, NikonD5300, NikonDf, Nikon1AW1, NikonD3300, NikonD4S, Nikon1V3,  \
          NikonP340, Nikon1J4, NikonD810, NikonD750, NikonD5500, NikonD7200, Nikon1J5, NikonD5, NikonD500,   \
          NikonD3400, NikonD5600, NikonD7500, NikonD850, NikonZ7, NikonZ6, NikonD3500, NikonP1000, NikonZ50, \
          NikonD780, NikonP950, NikonD6, NikonZ5, NikonZ7II, NikonZ6II, NikonZFC, NikonZ9, NikonD810A,       \
          NikonZ30, NikonZ8, NikonZF)                                                                        \
    MAKER(Minolta, 3000, MinoltaDynax7D, Minolta5D, MinoltaA2, MinoltaDynaxZ6, MinoltaA200)                  \
    MAKER(Sony, 4000, SonyF828, SonyH1, SonyR1, SonyA100, SonyA350, SonyA700, SonyA900, SonyA300, SonyA200,  \
          SonyA850, SonyA230, SonyA330, SonyA380, SonyA550, SonyA500, SonyA450, SonyA290, SonyA390,          \
          SonyNEX5, SonyNEX3, SonyA33, SonyA55, SonyA580, SonyA77, SonyNEX5N, SonyNEXC3, SonyA65, SonyNEX7,  \
          SonyA35, SonyA57, SonyA37, SonyNEXF3, SonyRX100, SonyNEX5R, SonyNEX6, SonyA99, SonyRX1, SonyNEX3N, \
          SonyA58, SonyRX100II, SonyRX1R, SonyA7R, SonyNEX5T, SonyA3000, SonyA7, SonyRX10, SonyA5000,        \
          SonyA6000, SonyA77II, SonyA7S, SonyRX100III, SonyA5100, SonyA7II, SonyRX100IV, SonyRX10II,         \
          SonyA7RII, SonyA7SII, SonyRX1RII, SonyA6300, SonyA68, SonyRX10III, SonyRX100V, SonyA6500,          \
          SonyA99II, SonyA9, SonyRX10IV, SonyA7RIII, SonyA7III, SonyRX100VI, SonyRX100VA, SonyA6400,         \
          SonyRX100VII, SonyA7RIV, SonyA6100, SonyA6600, SonyA9Mk2, SonyA7SIII, SonyA7C, SonyZV1, SonyA1,    \
          SonyZVE10, SonyFX3, SonyA7IV, SonyA7RIIIA, SonyA7RIVA, SonyFX30, SonyA7RV, SonyZVE1, SonyZV1II,    \
          SonyA6700, SonyA7CII, SonyA7CR)                                                                    \
    MAKER(Panasonic, 5000, PanasonicZ30, PanasonicLX3, PanasonicG1, PanasonicGH1, PanasonicGH2,              \
          PanasonicLX5, PanasonicG2, PanasonicGF1, PanasonicGF2, PanasonicG3, PanasonicGF3, PanasonicGX1,    \
          PanasonicGF5, PanasonicFZ150, PanasonicG5, PanasonicLX7, PanasonicFZ200, PanasonicGH3,             \
          PanasonicG6, PanasonicGF6, PanasonicGX7, PanasonicLF1, PanasonicGM1, PanasonicFZ70, PanasonicGH4,  \
          PanasonicFZ1000, PanasonicTZ60, PanasonicLX100, PanasonicGM5, PanasonicGF7, PanasonicG7,           \
          PanasonicTZ70, PanasonicGX8, PanasonicFZ300, PanasonicGX80, PanasonicTZ100, PanasonicTZ80,         \
          PanasonicFZ2000, PanasonicG80, PanasonicLX15, PanasonicGH5, PanasonicFZ82, PanasonicGX800,         \
          PanasonicTZ90, PanasonicG9, PanasonicGX9, PanasonicTZ200, PanasonicGH5S, PanasonicLX100M2,         \
          PanasonicS1, PanasonicS1R, PanasonicFZ1000M2, PanasonicTZ95, PanasonicG90, PanasonicGF10,          \
          PanasonicS5, PanasonicS1H, PanasonicG100, PanasonicGH5Mk2, PanasonicGH6, PanasonicS5II,            \
          PanasonicS5IIX, PanasonicG9II)                                                                     \
    MAKER(Kodak, 6000, KodakP850, KodakP880)                                                                 \
    MAKER(Olympus, 7000, Olymp500UZ, OlympusE3, OlympusE30, OlympusE410, OlympusE510, OlympusE420,           \
          OlympusE520, OlympusE450, OlympusE620, OlympusE500, OlympusEPL2, OlympusEPL1, OlympusE5,           \
          OlympusEPL3, OlympusEP3, OlympusEPM1, OlympusEP2, OlympusEP1, OlympusXZ1, OlympusEM5, OlympusEPL5, \
          OlympusEPM2, OlympusXZ2, OlympusEP5, OlympusEM1, OlympusStylus1, OlympusEM10, OlympusEPL7,         \
          OlympusEM5MkII, OlympusEM10MkII, OlympusTG4, OlympusEPL6, OlympusPENF, OlympusEM1MkII,             \
          OlympusEM10MkIII, OlympusTG5, OlympusEM1X, OlympusEM5MkIII, OlympusEM1MkIII, OlympusTG6,           \
          OlympusEPL10, OlympusEM10MkIV, OlympusEPL8, OlympusEPL9, OlympusEP7, OlympusOM1, OMSystemOM5,      \
          OMSystemTG7)                                                                                       \
    MAKER(Samsung, 8000, Samsung815, SamsungGX20, SamsungNX10, SamsungNX100, SamsungNX200, SamsungNX20,      \
          SamsungNX11, SamsungEX2, SamsungNX300, SamsungEX1, SamsungNX210, SamsungGalaxySIII,                \
          SamsungGalaxyS4, SamsungNX1000, SamsungNX1100, SamsungNX2000, SamsungGalaxyNX, SamsungNX30,        \
          SamsungGalaxyS5, SamsungNX1, SamsungNX500)                                                         \
    MAKER(Fuji, 9000, FujiS2, FujiS3, FujiS5, FujiS9500, FujiS100FS, FujiX100, FujiXA5, FujiXT100,           \
          FujiGFX50R, FujiGFX50S, FujiGFX100, FujiXT200, FujiXA7, FujiXT3, FujiXT2, FujiXE2, FujiGFX100S,    \
          FujiXT30, FujiXT4, FujiXPro3, FujiX100V, FujiXT20, FujiXE3, FujiXH1, FujiX100F, FujiX70, FujiXE4,  \
          FujiXS10, FujiXE2S, FujiXPro2, FujiX100T, FujiXT1, FujiXT30II, FujiGFX50SII, FujiXT10, FujiX100S,  \
          FujiXF10, FujiX20, FujiX30, FujiXPro1, FujiXM1, FujiXE1, FujiXH2S, FujiXH2, FujiXT5, FujiXS20,     \
          FujiGFX100II)                                                                                      \
    MAKER(Pentax, 10000, PentaxK10D, PentaxK20D, PentaxKm, PentaxK200D, PentaxK7, PentaxKx, PentaxK5,        \
          PentaxKr, PentaxK01, PentaxK30, PentaxK5II, PentaxK5IIs, PentaxMX1, RicohGR, PentaxK50,            \
          PentaxK500, PentaxK3, PentaxKS1, PentaxK3II, Pentax645Z, Pentax645D, RicohGRII, PentaxKS2,         \
          PentaxK1, PentaxK70, PentaxKP, PentaxK1Mk2, RicohGRIII, PentaxK3Mk3, RicohGRIIIx, PentaxKF)        \
    MAKER(Leica, 11000, LeicaM9, LeicaM, LeicaXVarioTyp107, LeicaCTyp112, LeicaT, LeicaQ, LeicaSL, LeicaD,   \
          LeicaM10, LeicaM10D, LeicaM10P, LeicaDLux7, LeicaQ2, LeicaCL, LeicaTL2, LeicaM10R, LeicaSL2,       \
          LeicaSL2S, LeicaM11, LeicaQ3)                                                                      \
    MAKER(GoPro, 12000, GoProHero3, GoProHero3Silver, GoProHero3White, GoProHero2, GoProHero1,               \
          GoProHero3PlusBlack, GoProHero4Black, GoProHero4Silver)                                            \
    MAKER(Apple, 13000, AppleIPhone5, AppleIPhone4, AppleIPhone4S, AppleIPhone5S, AppleIPhone6,              \
          AppleIPhone6Plus, AppleIPhone6S, AppleIPhone6SPlus, AppleIPhoneSE, AppleIPhone7, AppleIPhone7Plus, \
          AppleIPhoneX, AppleIPhone8, AppleIPhone8Plus, AppleIPhone11, AppleIPhone11Pro,                     \
          AppleIPhone11ProMax)                                                                               \
    MAKER(Nokia, 14000, NokiaLumia1020, NokiaLumia1520)                                                      \
    MAKER(Test, 15000, VykartaTest)                                                                          \
    MAKER(Ravlen, 17000, Ravlen)                                                                             \
    MAKER(DJI, 18000, DJIPhantom4, DJIPhantom4Pro, DJIMavicPro, DJIMavic2Pro, DJIMavic2Zoom, DJIMavicAir,    \
          DJIMavicAir2, DJIAir2S, DJIMini2, DJIMavic3, DJIMini3Pro, DJIMavic3E, DJIMini3,                    \
          DJIMavic3ProFC4370, DJIMavic3ProFC4382, DJIAir3FC8282, DJIAir3FC8284, DJIMini2SE, DJIMini4Pro)     \
    MAKER(Uncalibrated, 19000, UncalibratedDNG)                                                              \
    MAKER(Hasselblad, 20000, HasselbladX1D, HasselbladX1DMk2, HasselbladX2D100c)                             \
    MAKER(Sigma, 21000, SigmaFPL, SigmaFP)                                                                   \
    MAKER(Parrot, 22000, ParrotAnafi, ParrotAnafiAi)
