// The window in which the person chooses files of their Drive, and the worker that waits for them. Both know one random name,
// good for this choice alone: a channel has it, and a lock that the window holds as long as it is open.

/** What the window says. */
export type PickerWord = { type: 'here' } | { type: 'chosen'; files: File[]; skipped: string[] };
/** What it is told. */
export type WorkerWord = { type: 'welcome' | 'taken' };

export interface Chosen {
  files: File[];
  /** Names of those that couldn't be fetched. */
  skipped: string[];
}

const COMES_MS = 60_000;

export const meetingName = (nonce: string): string => `lx-drive-picker:${nonce}`;

/** Null when the window was closed, or never came. */
export function meetPicker(nonce: string): Promise<Chosen | null> {
  const name = meetingName(nonce);
  const channel = new BroadcastChannel(name);
  const met = Promise.withResolvers<Chosen | null>();
  const nobody = setTimeout(() => met.resolve(null), COMES_MS);
  const say = (word: WorkerWord['type']): void => channel.postMessage({ type: word } satisfies WorkerWord);
  let isHere = false;
  channel.onmessage = ({ data }: MessageEvent<PickerWord>) => {
    if (data.type === 'here') {
      say('welcome');
      if (isHere) return;
      isHere = true;
      clearTimeout(nobody);
      // It comes free when the window is gone.
      void navigator.locks.request(name, () => met.resolve(null));
    } else if (isHere) {
      say('taken');
      met.resolve({ files: data.files, skipped: data.skipped });
    }
  };
  return met.promise.finally(() => channel.close());
}
