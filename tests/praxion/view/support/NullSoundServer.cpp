/*
 * Starts a sound server with a sink that plays into nothing, and a second process that records
 * what arrives there. The constructor returns once both work, since it waits for the socket and
 * then for the first data. From then on `listen` notes the times of sounds, which `awaitSilence`
 * reads while the event loop runs.
 */
#include "praxion/view/support/NullSoundServer.h"

#include "support/Waiting.h"

NullSoundServer::NullSoundServer()
{
    const QString socket = QDir::home().filePath("sound-server");
    // Set before the listener starts, because a child process inherits the environment and finds
    // the server by it.
    qputenv("PULSE_SERVER", "unix:" + QFile::encodeName(socket));
    m_server.start("pulseaudio", {"-n", "--daemonize=no", "--exit-idle-time=-1", "--use-pid-file=no", "-L",
                                  "module-null-sink sink_name=out channels=1 norewinds=1", "-L",
                                  "module-native-protocol-unix auth-anonymous=1 socket=" + socket});
    if (!m_server.waitForStarted() || !waitUntil([&] { return QFile::exists(socket); }))
        throw std::runtime_error("The sound server did not start");

    QObject::connect(&m_listener, &QProcess::readyReadStandardOutput, [this] { listen(); });
    m_listener.start("parec", {"--device=out.monitor", "--format=u8", "--channels=1", "--latency-msec=10"});
    if (!waitUntil([this] { return m_isListening; }))
        throw std::runtime_error("Nothing listens to the sound server");
}

NullSoundServer::~NullSoundServer()
{
    // Output that still arrives during the shutdown must not call `listen` any more.
    m_listener.disconnect();
    for (QProcess* process : {&m_listener, &m_server}) {
        process->terminate();
        process->waitForFinished();
    }
    qunsetenv("PULSE_SERVER");
}

void NullSoundServer::awaitSilence(std::chrono::milliseconds length)
{
    const auto start = Clock::now();
    // Silence is counted from the call or from the last sound, whichever is later. With a length
    // of 300 ms and a sound 100 ms after the call, the wait lasts about 400 ms.
    if (!waitUntil([&] { return Clock::now() - std::max(start, lastSound.value_or(start)) > length; }))
        throw std::runtime_error("Waited in vain for silence");
}

void NullSoundServer::listen()
{
    m_isListening = true;
    // Unsigned 8-bit sound rests at 0x80. A deviation of one step passes for silence: 0x81 is
    // none, 0x82 is a sound.
    const auto isSound = [](char sample) { return std::abs(uchar(sample) - 0x80) > 1; };
    if (std::ranges::any_of(m_listener.readAllStandardOutput(), isSound)) {
        lastSound = Clock::now();
        firstSound = firstSound.value_or(*lastSound);
    }
}
