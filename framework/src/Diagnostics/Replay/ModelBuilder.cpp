/*
 * Turns a flat list of recorded calls into linked models of agents, targets, thread graphs and
 * their events. ComputeScenarioModels feeds the calls in order to one ModelBuilder, which finds
 * the first Rule whose action matches and runs its handler, for many of them through AsNew or
 * IfAlive. The models are stored in the lists of ScenarioModels, while LiveModels maps ids to
 * those alive at the moment. Calls must come in the order they happened, since a target finds its
 * agent, and a schedule its graph, among live models. A handler that answers false ends the whole
 * computation.
 */
#include "Diagnostics/Replay/ModelBuilder.h"

#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>

#include "Diagnostics/Recording/RegionWork.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <tuple>
#include <unordered_map>
#include <utility>

namespace Vyk
{

namespace
{

using Agent = ScenarioAction::FromAgent;
using Target = ScenarioAction::FromTarget;
using Graph = ScenarioAction::FromThreadGraph;

/// The models of one kind, and which of them are alive at the current point of the recording. An id is an
/// address, which a later object may get again, also when the end of the first went unrecorded.
template <class Model>
class LiveModels
{
public:
    explicit LiveModels(std::list<Model>& all) : all_(all) {}

    Model* Find(const std::string& id) const
    {
        const auto found = live_.find(id);
        return found == live_.end() ? nullptr : found->second;
    }

    // Expects that the id isn't live, since emplace keeps an entry that is already there; AsNew
    // forgets the old one first. The list doesn't move its elements as it grows, so the pointers
    // in the map and the links between models stay valid.
    Model& Begin(Model model)
    {
        Model& added = all_.emplace_back(std::move(model));
        live_.emplace(added.name, &added);
        return added;
    }

    // Takes the model out of the live map alone. It stays in the list with its end times, and
    // later calls with the same id no longer reach it.
    void End(Model& model, const ScenarioRecording& call)
    {
        model.lifeTime.end = call.timeStamp;
        model.absoluteLifeTime.end = call.absoluteTimeStamp;
        live_.erase(model.name);
    }

    /// Whether there was one.
    bool Forget(const std::string& id) { return live_.erase(id) > 0; }

private:
    std::list<Model>& all_;
    std::unordered_map<std::string, Model*> live_;
};

bool IsText(const Value& value) { return value.Type() == ValueType::String; }

bool IsFlag(const Value& value) { return value.Type() == ValueType::Boolean; }

RecordType RecordTypeOf(const ScenarioRecording& call)
{
    return call.parameters[kScenarioKeyIsEstimation].AsBool() ? RecordType::kEstimation
                                                              : RecordType::kStandard;
}

void CopyImageDescription(const Dictionary& parameters, AgentScenario& agent)
{
    const auto warn = [&](const std::string& key, ValueType expected) {
        LogWarningFmt("{}: ValueType is not correct in \"{}\" field (Actual = {}, Expected = {})",
                      "`anonymous-namespace'::TraceToAgentScenario", key, parameters[key].Type(), expected);
    };
    const auto copyLength = [&](const std::string& key, int& length) {
        // Whole numbers come back from a file as reals.
        if (parameters[key].Type() != ValueType::Real) warn(key, ValueType::Integer);
        // A negative length becomes 0.
        length = std::max(parameters[key].AsInt(), 0);
    };
    const auto copyText = [&](const std::string& key, std::string& text) {
        // A field with another type keeps the value it had.
        if (!IsText(parameters[key])) return warn(key, ValueType::String);
        text = parameters[key].AsCStr();
    };
    copyLength(kScenarioKeyWidth, agent.width);
    copyLength(kScenarioKeyHeight, agent.height);
    copyText(kScenarioKeySampleType, agent.sampleType);
    copyText(kScenarioKeySampleLayout, agent.sampleLayout);
    copyText(kScenarioKeyImageFileType, agent.imageFileType);
    copyText(kScenarioKeyColorSpace, agent.colorSpace);
}

void SetLoadTime(AgentScenario& agent, const ScenarioRecording& load)
{
    agent.loadTime = load.timeStamp;
    agent.absoluteLoadTime = load.absoluteTimeStamp;
}

// The latest change wins, and the parameters from adding the target count until there is one. The
// reference points into the target, so use it before the next change.
const Dictionary& ParametersInForce(const TargetScenario& target)
{
    return target.parameterChanges.empty() ? target.initialParameters
                                           : target.parameterChanges.back().parameters;
}

template <class Event, class... Details>
const Event& AddEvent(std::list<Event>& events, const ScenarioRecording& call, unsigned int scheduleId,
                      Details&&... details)
{
    // The constructor of an event type must take these five first and then the details. The event
    // is stored in its list before the graph gets the reference to it, which stays valid as the
    // list grows.
    return events.emplace_back(call.timeStamp, call.absoluteTimeStamp, call.instanceId, scheduleId,
                               call.parameters[kScenarioKeyIsEstimation].AsBool(),
                               std::forward<Details>(details)...);
}

/// Takes the recordings one by one; they must outlive it. Handlers answer false for a call that says
/// something impossible. One on an object that the recording does not know is passed over: it may be older.
class ModelBuilder
{
public:
    explicit ModelBuilder(ScenarioModels& models)
        : models_(models), live_(models.agents, models.targets, models.graphs)
    {
    }

    bool Add(const ScenarioRecording& call);

private:
    using Call = const ScenarioRecording&;

    // The handler is a plain member pointer, so that a table entry can name either a handler
    // itself or an instance of AsNew or IfAlive that wraps one.
    struct Rule
    {
        ScenarioAction action;
        bool (ModelBuilder::*handler)(Call);

        // For messages.
        const char* name = "";
        const char* model = "";
    };

    static std::span<const Rule> Rules();

    std::string HandlerName() const { return std::string("Vyk::ScenarioManager::") + rule_->name; }

    template <class Model>
    LiveModels<Model>& Live()
    {
        return std::get<LiveModels<Model>>(live_);
    }

    /// Hands the call to the handler after it has forgotten the live model of its id, whose end is unknown.
    template <class Model, bool (ModelBuilder::*handler)(Call)>
    bool AsNew(Call call)
    {
        // The earlier object's destructor wasn't recorded. Its model stays in the list, without an
        // end from here.
        if (Live<Model>().Forget(call.instanceId))
            LogWarningFmt("{} : {} {} already exists in the map", HandlerName(), rule_->model,
                          call.instanceId);
        return (this->*handler)(call);
    }

    /// Hands the call to the handler together with the live model of its id.
    template <class Model, bool (ModelBuilder::*handler)(Call, Model&)>
    bool IfAlive(Call call)
    {
        if (Model* const model = Live<Model>().Find(call.instanceId)) return (this->*handler)(call, *model);
        return PassOver(rule_->model, call.instanceId);
    }

    bool PassOver(const char* model, const std::string& id) const
    {
        // Answers true, so that the computation goes on with the next call.
        LogWarningFmt("{} : {} {} doesn't exists in the map", HandlerName(), model, id);
        return true;
    }

    /// Those of a target. A host may have put them beside the key that they belong under.
    const Dictionary& EffectiveParameters(Call call) const
    {
        const Value& parameters = call.parameters[kScenarioKeyEffectiveParameters];
        if (parameters.Type() == ValueType::Invalid)
            LogWarningFmt("{} : The call has no \"{}\"", HandlerName(), kScenarioKeyEffectiveParameters);
        return parameters.AsDictionary();
    }

    // One template serves agents, targets and graphs: the table writes &B::End, and the handler
    // type that IfAlive expects settles Model.
    template <class Model>
    bool End(Call call, Model& model)
    {
        Live<Model>().End(model, call);
        return true;
    }

    bool BeginAgent(Call call);
    void FindImageOf(AgentScenario& agent, const Dictionary& parameters) const;
    bool Load(Call call, AgentScenario& agent);
    bool SetProfile(Call call, AgentScenario& agent);
    bool AddTarget(Call call, AgentScenario& agent);

    bool BeginTarget(Call call);
    bool SetParameters(Call call, TargetScenario& target);
    bool Schedule(Call call, TargetScenario& target);
    bool Report(Call call, TargetScenario& target);

    bool BeginGraph(Call call);
    bool Run(Call call, ThreadGraphScenario& graph);
    bool CompleteRun(Call call, ThreadGraphScenario& graph);
    bool CancelRun(Call call, ThreadGraphScenario& graph);
    bool Reset(Call call);

    bool BeginImage(Call call);
    bool EndImage(Call call);
    bool InitializeEngine(Call call);
    bool Save(Call call);

    ScenarioModels& models_;
    std::tuple<LiveModels<AgentScenario>, LiveModels<TargetScenario>, LiveModels<ThreadGraphScenario>> live_;
    // By image id, the latest load of an image that hasn't ended. These point into the recordings,
    // which is why those must outlive the builder.
    std::unordered_map<std::string, const ScenarioRecording*> imageLoads_;

    /// By graph, the targets that scheduled something since its last run.
    std::unordered_map<std::string, std::vector<TargetScenario*>> waitingTargets_;
    const Rule* rule_ = nullptr;  ///< of the current call

    /// For all regions together: enough for one of 8,000 rectangles, or for 6,000 of a hundred.
    std::uint64_t regionComparisonsLeft_ = 32'000'000;
};

std::span<const ModelBuilder::Rule> ModelBuilder::Rules()
{
    using B = ModelBuilder;
    using A = AgentScenario;
    using T = TargetScenario;
    using G = ThreadGraphScenario;
    constexpr const char* kAgent = "AgentScenario";
    constexpr const char* kTarget = "TargetScenario";
    constexpr const char* kGraph = "ThreadGraphScenario";
    constexpr const char* kSchedule = "GetTargetPrepareOrProcessROIScenario";
    constexpr const char* kReport = "GetTargetDidPrepareOrDidProcessScenario";
    // Built on first use and not freed, so the span stays valid. Constructors go through AsNew and
    // calls that need a live model through IfAlive; the rest name their handler directly, because
    // they need no model. Add takes the first match, so an action should appear once.
    static const auto& rules = *new std::vector<Rule>{
        {Agent::kConstructor, &B::AsNew<A, &B::BeginAgent>, "GetAgentConstructorScenario", kAgent},
        {Agent::kDestructor, &B::IfAlive<A, &B::End>, "GetAgentDestructorScenario", "The AgentScenario"},
        {Agent::kLoad, &B::IfAlive<A, &B::Load>, "GetAgentLoadScenario", kAgent},
        {Agent::kSetProfileImageInfo, &B::IfAlive<A, &B::SetProfile>, "GetAgentProfileDescription", kAgent},
        {Agent::kAddTarget, &B::IfAlive<A, &B::AddTarget>, "GetAgentAddTarget", kAgent},

        {Target::kConstructor, &B::AsNew<T, &B::BeginTarget>, "GetTargetConstructorScenario", kTarget},
        {Target::kDestructor, &B::IfAlive<T, &B::End>, "GetTargetDestructorScenario", kTarget},
        {Target::kSetParameters, &B::IfAlive<T, &B::SetParameters>, "GetTargetSetParameters", kTarget},
        {Target::kPrepare, &B::IfAlive<T, &B::Schedule>, kSchedule, kTarget},
        {Target::kProcessROI, &B::IfAlive<T, &B::Schedule>, kSchedule, kTarget},
        {Target::kDidPrepare, &B::IfAlive<T, &B::Report>, kReport, kTarget},
        {Target::kDidProcessROI, &B::IfAlive<T, &B::Report>, kReport, kTarget},

        {Graph::kConstructor, &B::AsNew<G, &B::BeginGraph>, "GetThreadGraphConstructorScenario", kGraph},
        {Graph::kDestructor, &B::IfAlive<G, &B::End>, "GetThreadGraphDestructorScenario", kGraph},
        {Graph::kRun, &B::IfAlive<G, &B::Run>, "GetThreadGraphRunScenario", kGraph},
        {Graph::kCompletedRun, &B::IfAlive<G, &B::CompleteRun>, "GetThreadGraphCompletedRun", kGraph},
        {Graph::kCancelled, &B::IfAlive<G, &B::CancelRun>, "GetThreadGraphCancelled", kGraph},
        {Graph::kReset, &B::Reset, "GetThreadGraphActionsScenario"},

        {ScenarioAction::FromImage::kLoad, &B::BeginImage},
        {ScenarioAction::FromImage::kDestructor, &B::EndImage},
        {ScenarioAction::FromEngine::kInitialize, &B::InitializeEngine},
        {ScenarioAction::FromOther::kSaveScenario, &B::Save},
    };
    return rules;
}

bool ModelBuilder::Add(const ScenarioRecording& call)
{
    for (const Rule& rule : Rules())
    {
        if (!rule.action.IsAction(call.action)) continue;
        // Set before the call, as AsNew, IfAlive and the messages read it.
        rule_ = &rule;
        return (this->*rule.handler)(call);
    }
    // An action without a rule is ignored and isn't an error.
    return true;
}

bool ModelBuilder::BeginAgent(Call call)
{
    AgentScenario& agent = Live<AgentScenario>().Begin(
        {call.instanceId, call.timeStamp, call.absoluteTimeStamp, RecordTypeOf(call)});
    // An agent created without a loaded image gets its description later, from Load.
    if (call.parameters[kScenarioKeyIsLoaded].AsBool()) CopyImageDescription(call.parameters, agent);
    FindImageOf(agent, call.parameters);
    return true;
}

// A path among the agent's own parameters wins, and then no load time is set here. Otherwise the
// image id leads to a recorded load, from which path and times are taken. With neither, the agent
// stays as it is.
void ModelBuilder::FindImageOf(AgentScenario& agent, const Dictionary& parameters) const
{
    if (const Value& path = parameters[kScenarioKeyImagePath]; IsText(path))
    {
        agent.imagePath = path.AsCStr();
        return;
    }
    const Value& id = parameters[kScenarioKeyImageId];
    const auto load = IsText(id) ? imageLoads_.find(id.AsCStr()) : imageLoads_.end();
    if (load == imageLoads_.end()) return;
    agent.imagePath = load->second->parameters[kScenarioKeyImagePath].AsCStr();
    agent.isImageLoadRecorded = true;
    SetLoadTime(agent, *load->second);
}

bool ModelBuilder::Load(Call call, AgentScenario& agent)
{
    SetLoadTime(agent, call);
    CopyImageDescription(call.parameters, agent);
    return true;
}

bool ModelBuilder::SetProfile(Call call, AgentScenario& agent)
{
    const Value& caf = call.parameters[kScenarioKeyCaf];
    const Value& path = call.parameters[kScenarioKeyCafPath];
    const Value& description = call.parameters[kScenarioKeyProfileDescription];
    const Value& isNew = call.parameters[kScenarioKeyIsNewProfile];
    // Unlike a wrong field in an image description, which is warned about, a wrong type here ends
    // the whole computation.
    if (!IsText(caf) || !IsText(path) || !IsText(description) || !IsFlag(isNew)) return false;
    models_.profiles.push_back({caf.AsCStr(), path.AsCStr(), description.AsCStr(), call.timeStamp,
                                call.absoluteTimeStamp, isNew.AsBool()});
    // The agent gets the stored entry, not the temporary. GetLastCalibrationProfile stops at the
    // first later time stamp, so profiles must arrive in order of time.
    agent.AddCaf(models_.profiles.back());
    return true;
}

// The target's own constructor call came earlier and made the model; this one supplies the
// parameters it starts with. The agent isn't used, but IfAlive still requires it to be live.
bool ModelBuilder::AddTarget(Call call, AgentScenario&)
{
    const std::string id = call.parameters[kScenarioKeyTargetInstanceId].AsCStr();
    TargetScenario* const target = Live<TargetScenario>().Find(id);
    if (!target) return PassOver("Target", id);
    target->initialParameters = EffectiveParameters(call);
    return true;
}

bool ModelBuilder::BeginTarget(Call call)
{
    const Value& name = call.parameters[kScenarioKeyTargetName];
    const Value& agentId = call.parameters[kScenarioKeyRelatedAgent];
    const Value& mode = call.parameters[kScenarioKeyTargetMode];
    if (!IsText(name) || !IsText(agentId) || !IsText(mode) ||
        !IsFlag(call.parameters[kScenarioKeyIsEstimation]))
        return false;
    AgentScenario* const agent = Live<AgentScenario>().Find(agentId.AsCStr());
    // No model is made then, so later calls on this target are passed over as well.
    if (!agent) return PassOver("AgentScenario", agentId.AsCStr());
    agent->AddRelatedTarget(
        Live<TargetScenario>().Begin({*agent, call.instanceId, call.timeStamp, call.absoluteTimeStamp,
                                      name.AsCStr(), mode.AsCStr(), RecordTypeOf(call)}));
    return true;
}

bool ModelBuilder::SetParameters(Call call, TargetScenario& target)
{
    // Added at the end, where ParametersInForce looks.
    target.parameterChanges.push_back({call.timeStamp, call.absoluteTimeStamp, EffectiveParameters(call)});
    return true;
}

// Links a prepare or process call to its graph and records it as an event with the parameters in
// force at that moment. The graph must be live, or the call is passed over before anything is
// changed.
bool ModelBuilder::Schedule(Call call, TargetScenario& target)
{
    const std::string graphId = call.parameters[kScenarioKeyThreadGraph].AsCStr();
    ThreadGraphScenario* const graph = Live<ThreadGraphScenario>().Find(graphId);
    if (!graph) return PassOver("ThreadGraph", graphId);

    std::vector<TargetScenario*>& waiting = waitingTargets_[graphId];
    // A target waits once, however often it schedules: three calls before a run still give one
    // link to that run.
    if (std::ranges::find(waiting, &target) == waiting.end()) waiting.push_back(&target);
    const unsigned int scheduleId = call.parameters[kScenarioKeyScheduleId].AsUnsignedInt();
    // Report finds the graph again by this id, since it takes no graph from its own call.
    target.AddScheduleId(scheduleId, graphId);

    const int priority = call.parameters[kScenarioKeyPriority].AsInt();
    const int scale = call.parameters[kScenarioKeyScale].AsInt();
    if (call.action.IsAction(Target::kPrepare))
    {
        graph->AddPrepare(
            AddEvent(models_.prepares, call, scheduleId, scale, priority, ParametersInForce(target)));
        return true;
    }
    // An empty optional means that the allowance for all regions is used up, and ends the
    // computation. A malformed value gives an empty region instead, and the event is still added.
    const std::optional<Region> roi =
        ToRegionWithin(call.parameters[kScenarioKeyROI], regionComparisonsLeft_);
    if (!roi) return FailFmt("{} : The regions of the recording have too many rectangles", HandlerName());
    graph->AddProcessROI(
        AddEvent(models_.processROIs, call, scheduleId, scale, priority, *roi, ParametersInForce(target)));
    return true;
}

bool ModelBuilder::Report(Call call, TargetScenario& target)
{
    const unsigned int scheduleId = call.parameters[kScenarioKeyScheduleId].AsUnsignedInt();
    const auto graphId = target.GetThreadGraphInstanceFromScheduleId(scheduleId);
    // Scheduled before recording was switched on.
    if (!graphId) return true;
    ThreadGraphScenario* const graph = Live<ThreadGraphScenario>().Find(*graphId);
    if (!graph) return PassOver("ThreadGraph", *graphId);

    const char* const status = call.parameters[kScenarioKeyStatus].AsCStr();
    if (call.action.IsAction(Target::kDidPrepare))
        graph->AddDidPrepare(AddEvent(models_.didPrepares, call, scheduleId, status));
    else
        graph->AddDidProcess(AddEvent(models_.didProcesses, call, scheduleId, status));
    return true;
}

bool ModelBuilder::BeginGraph(Call call)
{
    // Those of an earlier graph at this address don't wait for this one.
    waitingTargets_.erase(call.instanceId);
    Live<ThreadGraphScenario>().Begin(
        {call.instanceId, call.timeStamp, call.absoluteTimeStamp, RecordTypeOf(call)});
    return true;
}

bool ModelBuilder::Run(Call call, ThreadGraphScenario& graph)
{
    // Comes first, so that GetLastRun gives the new run.
    graph.NewRun(call.timeStamp);
    ThreadGraphRunScenario& run = graph.GetLastRun();
    // The exchange empties the waiting list, so a target counts for the next run only if it
    // schedules again. If A and B schedule, the first run is linked to both, and a second run
    // right after it to none. The pointer to a target that has ended by now is still valid, since
    // its model stays in the list.
    for (TargetScenario* target : std::exchange(waitingTargets_[graph.name], {}))
    {
        run.AddRelatedTarget(*target);
        target->AddRelatedRun(run);
    }
    return true;
}

bool ModelBuilder::CompleteRun(Call call, ThreadGraphScenario& graph)
{
    graph.EndRun(call.timeStamp);
    return true;
}

bool ModelBuilder::CancelRun(Call, ThreadGraphScenario& graph)
{
    graph.SetLastRunAsCancel();
    return true;
}

bool ModelBuilder::Reset(Call call)
{
    // Changes no model, so it is called directly and also for a graph that isn't known.
    LogDebugFmt("{} : Current ThreadGraph trace is not about needed information for ThreadGraphScenario ({})",
                HandlerName(), call.action.GetActionAsString());
    return true;
}

bool ModelBuilder::BeginImage(Call call)
{
    // A later load at the same address replaces the earlier one, so an agent gets the latest
    // before its creation.
    imageLoads_.insert_or_assign(call.instanceId, &call);
    return true;
}

bool ModelBuilder::EndImage(Call call)
{
    // Agents that already took their data from this load don't need the entry any more.
    imageLoads_.erase(call.instanceId);
    return true;
}

bool ModelBuilder::InitializeEngine(Call call)
{
    bool ok = false;
    // A config that isn't a dictionary makes the handler answer false. With several such calls the
    // last one stays.
    models_.engineConfig = call.parameters[kScenarioKeyConfig].AsDictionary(&ok);
    return ok;
}

bool ModelBuilder::Save(Call call)
{
    models_.saveTime = call.timeStamp;
    return true;
}

}  // namespace

bool ComputeScenarioModels(std::span<const ScenarioRecording> recordings, ScenarioModels& models)
{
    // Cleared before the builder exists, because its live maps refer to the lists inside.
    models = ScenarioModels();
    ModelBuilder builder(models);
    // The first false ends the loop, and models keeps what the calls before it produced.
    for (const ScenarioRecording& recording : recordings)
        if (!builder.Add(recording))
            return FailFmt("{} : Failed to process the trace {}",
                           "Vyk::ScenarioManager::ComputeScenarioModels", recording.action.GetNameAsString());
    return true;
}

}  // namespace Vyk
