// This window's side of the meeting with the page's worker that waits for its files.
import {
  type Chosen,
  meetingName,
  type PickerWord,
  type WorkerWord,
} from '../../teammate/sources/worker/meet-picker.ts';

export interface Meeting {
  /** Resolves once they are there. */
  give(chosen: Chosen): Promise<void>;
}

const AGAIN_MS = 200;

/**
 * The random name in the window's address, which is taken out of it: nobody who looks at the address later can use it again. The
 * same window may be asked for once more, for another ask. It begins anew then: no file goes to the ask before.
 */
export function nonceIn(view: Window): string | undefined {
  const { location, history } = view;
  const nonce = /^#n=([\da-f]{32})$/.exec(location.hash)?.[1];
  history.replaceState(null, '', location.pathname);
  view.addEventListener('hashchange', () => location.reload());
  return nonce;
}

/** Resolves when the worker has answered. */
export async function meetPage(nonce: string): Promise<Meeting> {
  const name = meetingName(nonce);
  // As long as this window is open. The worker asks for it, too, and gets it when the window is gone.
  await new Promise<void>((resolve) => {
    void navigator.locks.request(name, () => {
      resolve();
      return new Promise(() => {});
    });
  });
  const channel = new BroadcastChannel(name);
  const say = (word: PickerWord): void => channel.postMessage(word);
  const heard = (type: WorkerWord['type']) =>
    new Promise<void>((resolve) => {
      channel.addEventListener('message', ({ data }: MessageEvent<WorkerWord>) => {
        if (data.type === type) resolve();
      });
    });
  const welcome = heard('welcome');
  const calling = setInterval(() => say({ type: 'here' }), AGAIN_MS);
  await welcome;
  clearInterval(calling);
  return {
    give(chosen) {
      const taken = heard('taken');
      say({ type: 'chosen', ...chosen });
      return taken;
    },
  };
}
