// A phone's program for trying and testing what only phones can do. It stands in the app's page before the app, which claims
// it as it claims a real one. Nothing here is part of what people get.
import { contactAnswers } from './program/contacts.ts';
import { nextEvent, tell } from './program/events.ts';
import { keptAnswers } from './program/kept-memory.ts';
import { keyAnswers, passkeyAnswers } from './program/keys.ts';
import { putIntoOutbox } from './program/outbox.ts';
import { personAnswers } from './program/person.ts';
import { photoAnswers } from './program/photos.ts';
import { pushAnswers, receivePushes } from './program/pushes.ts';
import { readSwitches, SWITCHES_KEY, setSwitches } from './switches.ts';

type Answer = (args: never) => Promise<unknown>;

/** Programs from before these were thought of. */
const NEW_ONLY = [
  'photos.ask',
  'photos.understood',
  'photos.info',
  'photos.album',
  'photos.model',
  'liveActivity.',
  'shelf.',
  'contacts.',
];

const { platform, program, biometrics } = readSwitches();
const answers: Record<string, Answer> = {
  ...personAnswers(),
  ...pushAnswers(),
  ...photoAnswers(),
  ...contactAnswers(),
  ...keyAnswers(),
  ...passkeyAnswers(),
  ...keptAnswers(),
  'events.wait': nextEvent,
  'app.ready': async () => null,
};
const caps = Object.keys(answers).filter((name) => {
  if (name === 'biometric.confirm' && biometrics === 'missing') return false;
  return program === 'new' || !NEW_ONLY.some((begin) => name.startsWith(begin));
});
/** What the app has asked of the phone, for tests and for the curious. */
const calls: [name: string, args: unknown][] = [];
let isClaimed = false;

const phone = { call, calls, tell, setSwitches, putIntoOutbox };

declare global {
  interface Window {
    scriptedPhone: typeof phone;
  }
}

const AGENTS = {
  ios: 'Mozilla/5.0 (iPhone; CPU iPhone OS 19_0 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148',
  android:
    'Mozilla/5.0 (Linux; Android 16; Phone) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0 Mobile Safari/537.36',
};

if (window.top === window) {
  Object.defineProperty(navigator, 'userAgent', { value: AGENTS[platform] });
  window.scriptedPhone = phone;
  window.LXNative = {
    info: { protocol: 1, shell: program === 'new' ? '2.4.0' : '1.3.0', build: 'scripted', platform, caps },
    claim() {
      if (isClaimed) return null;
      isClaimed = true;
      return { call };
    },
  };
  void receivePushes();
  // What the program can do at all is told once, when the app starts.
  addEventListener('storage', ({ key }) => {
    const now = readSwitches();
    const isOther = now.platform !== platform || now.program !== program || now.biometrics !== biometrics;
    if (key === SWITCHES_KEY && isOther) location.reload();
  });
}

async function call(name: string, args: unknown): Promise<unknown> {
  const answer = caps.includes(name) ? answers[name] : undefined;
  if (!answer) throw Object.assign(new Error('unknown_capability'), { code: 'unknown_capability' });
  if (name !== 'events.wait') calls.push([name, args]);
  return answer((args ?? {}) as never);
}
