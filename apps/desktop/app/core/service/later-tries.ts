// A service that fails now may answer in a moment. What nobody can go on without is asked for again, less often after each
// failure, and at once when a connection comes back.

const FIRST_PAUSE_MS = 5000;
const LONGEST_PAUSE_MS = 60_000;

/** The answer is to be told of each try, whoever began it. */
export function laterTries(tryAgain: () => void): (hasFailed: boolean) => void {
  let pause = FIRST_PAUSE_MS;
  let waiting: AbortController | undefined;
  return (hasFailed) => {
    waiting?.abort();
    if (!hasFailed) {
      pause = FIRST_PAUSE_MS;
      return;
    }
    const { signal } = (waiting = new AbortController());
    const goOn = (): void => {
      waiting?.abort();
      tryAgain();
    };
    const timer = setTimeout(goOn, pause);
    signal.addEventListener('abort', () => clearTimeout(timer));
    window.addEventListener('online', goOn, { signal });
    pause = Math.min(pause * 2, LONGEST_PAUSE_MS);
  };
}
