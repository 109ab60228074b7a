// Records the screen, where the platform can. Every request is answered by its own event, with an error or with
// nothing.
#pragma once

#include "core/SimpleStateMachine.h"
#include "core/Singleton.h"

namespace Quenlow {

class ReplayManager : public Singleton<ReplayManager> {
    COMPONENT(ReplayManager, Singleton<ReplayManager>)
public:
    static inline engine::StaticEvent<const std::string&> StartRecordingFinished;
    static inline engine::StaticEvent<const std::string&> StopRecordingFinished;
    static inline engine::StaticEvent<const std::string&> PreviewRecordingFinished;

    virtual bool IsAvailable() const { return false; }
    virtual bool IsRecording() const { return false; }
    virtual void StartRecording(bool) {}
    virtual void StopRecording() {}
    virtual void PreviewRecording() {}
    virtual void DiscardRecording() {}

protected:
    void HandleStartRecordingFinished(const std::string& error) { StartRecordingFinished.Raise(error); }
    void HandleStopRecordingFinished(const std::string& error) { StopRecordingFinished.Raise(error); }
    void HandlePreviewRecordingFinished(const std::string& error) { PreviewRecordingFinished.Raise(error); }
};

class ReplayManager_None : public ReplayManager {
    COMPONENT(ReplayManager_None, ReplayManager)
public:
    void StartRecording(bool) override { HandleStartRecordingFinished("Not supported"); }
    void StopRecording() override { HandleStopRecordingFinished("Not supported"); }
    void PreviewRecording() override { HandlePreviewRecordingFinished("Not supported"); }
};

// Takes its time and records nothing: for building what lies around it.
class ReplayManager_Test : public ReplayManager {
    COMPONENT(ReplayManager_Test, ReplayManager)
public:
    enum class State { None, StartingRecording, Recording, StoppingRecording, PreviewingRecording };

    bool testEnabled = true;
    // How long each step takes, in real seconds, and the error that it ends with, if any.
    float startRecordingDelay = 1;
    std::string startRecordingError;
    float stopRecordingDelay = 0.5f;
    std::string stopRecordingError;
    float previewRecordingDelay = 2;
    std::string previewRecordingError;

    bool IsAvailable() const override { return testEnabled; }
    bool IsRecording() const override { return m_stateMachine.State() == State::Recording; }
    void StartRecording(bool microphoneEnabled) override;
    void StopRecording() override;
    void PreviewRecording() override;
    void DiscardRecording() override { m_hasTestRecording = false; }

protected:
    void OnCreated() override;
    void OnFrame() override { m_stateMachine.UpdateState(); }

private:
    void OnStateUpdated(State state, float realTime, float gameTime);
    std::string InvalidState() const;

    SimpleStateMachine<State> m_stateMachine;
    bool m_hasTestRecording = false;
};

} // namespace Quenlow
