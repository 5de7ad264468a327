// The doors of the open thread, for the sheet that lies over all threads.
import type { ThreadEnv } from '../../thread/thread-env.ts';

let last: ThreadEnv | null = null;

export const lastEnv = (): ThreadEnv | null => last;
export function noteEnv(env: ThreadEnv): void {
  last = env;
}
