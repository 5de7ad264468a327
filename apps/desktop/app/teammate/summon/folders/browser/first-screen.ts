// What the person has already chosen on the first screen of a browser, so that they aren't asked again.
import { deviceStorage } from '../../../../core/host/device-storage.ts';
import { createStore } from '../../../../core/store.ts';

/** What the first screen tells: one's own files, or how people ask each other. */
const STORIES = ['files', 'people'] as const;
export type FirstScreenStory = (typeof STORIES)[number];

export interface FirstScreenMemory {
  gotApp: boolean;
  choseBrowser: boolean;
  boxSeen: boolean;
  story: FirstScreenStory | null;
}

const FIRST_SCREEN_KEY = 'lx.tm.first-screen';

/** Counts up with each change. */
export const firstScreenVersion = createStore(0);

export function read(): FirstScreenMemory {
  let kept: Partial<Record<keyof FirstScreenMemory, unknown>> = {};
  try {
    kept = Object(JSON.parse(deviceStorage()?.getItem(FIRST_SCREEN_KEY) ?? '{}'));
  } catch {
    // Then nothing is remembered.
  }
  const { gotApp, choseBrowser, boxSeen, story } = kept;
  return {
    gotApp: gotApp === true,
    choseBrowser: choseBrowser === true,
    boxSeen: boxSeen === true,
    story: STORIES.find((one) => one === story) ?? null,
  };
}

export function rememberFirstScreen(facts: Partial<FirstScreenMemory>): void {
  try {
    deviceStorage()?.setItem(FIRST_SCREEN_KEY, JSON.stringify({ ...read(), ...facts }));
  } catch {
    // The person is asked once more.
  }
  firstScreenVersion.update((version) => version + 1);
}
