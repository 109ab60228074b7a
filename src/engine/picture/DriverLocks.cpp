#include <ctime>
#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

// Where the processor plays graphics card, the driver may destroy a lock that one of its drawing threads still holds.
// That thread then writes into memory which is in use again, and sooner or later the game crashes. The driver's calls
// lead here, and wait until the lock is free.
extern "C" int pthread_mutex_destroy(pthread_mutex_t* mutex) noexcept
{
    static const auto destroy = reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    if (mutex->__data.__owner != gettid()) {
        // Not forever: a thread that has ended never lets go.
        timespec end;
        clock_gettime(CLOCK_REALTIME, &end);
        end.tv_sec++;
        if (pthread_mutex_timedlock(mutex, &end) == 0)
            pthread_mutex_unlock(mutex);
    }
    return destroy(mutex);
}
