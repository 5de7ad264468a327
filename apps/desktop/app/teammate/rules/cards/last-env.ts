// The doors of the screen, for the sheets that lie over all threads.
import type { ThreadEnv } from '../../thread/thread-env.ts';

let last: ThreadEnv | null = null;

export const lastEnv = (): ThreadEnv | null => last;
export function noteEnv(env: ThreadEnv): void {
  last = env;
}
