// Notifications: the permission, this phone's address for them, and the banner of one that has come.
import { pause } from '../../../core/pause.ts';
import { type PhonePush, showBanner } from '../screen/banner.ts';
import { showSheet } from '../screen/system-sheet.ts';
import { readSwitches, setSwitches } from '../switches.ts';
import { tell } from './events.ts';
import { refuse } from './refusal.ts';

/**
 * Handles the notification permission, gives this phone a lasting token, and runs a loop that
 * fetches and shows what the service has for that token. Each fetch names the last push shown, so
 * the service can send what came after it. A pressed banner becomes an event for the app, and one
 * that is put away leaves no trace but its id.
 */
const TOKEN_KEY = 'scripted-phone:push-token';

export function pushAnswers() {
  return {
    'push.status': async () => ({ permission: readSwitches().pushes }),
    async 'push.register'() {
      if (readSwitches().pushes === 'default') {
        const text = 'So that you hear when somebody needs a file.';
        const choices = ['Allow', 'Don’t allow'];
        const answer = await showSheet({ title: 'Tiravel would like to notify you', text, choices });
        setSwitches({ pushes: answer === 'Allow' ? 'granted' : 'denied' });
      }
      // Read again after the sheet, so a fresh no is refused like an old one.
      if (readSwitches().pushes === 'denied') refuse('denied');
      const { platform } = readSwitches();
      return { token: pushToken(), platform, environment: 'sandbox', bundle: 'scripted-phone' };
    },
  };
}

/** Where the service sends this phone's notifications. */
export function pushToken(): string {
  // Made at the first use, as 32 hex digits, and the same from then on.
  const token = localStorage.getItem(TOKEN_KEY) ?? crypto.randomUUID().replaceAll('-', '');
  localStorage.setItem(TOKEN_KEY, token);
  return token;
}

const PAUSE_MS = 2000;
const SHOWN_KEY = 'scripted-phone:last-push';

/** For as long as the page lives. The service keeps what comes while the phone is off. */
export async function receivePushes(): Promise<never> {
  for (;;) {
    const isAllowed = ['granted', 'provisional'].includes(readSwitches().pushes);
    const pushes = isAllowed ? await fetchPushes().catch(() => null) : null;
    // Waits only without permission or after a failed request. After a good answer, even an empty
    // list, the next request follows at once, so the service sets the pace.
    if (!pushes) await pause(PAUSE_MS);
    for (const push of pushes ?? []) {
      // Stored before the banner appears, so a reload while it is open doesn't bring the same push
      // again.
      localStorage.setItem(SHOWN_KEY, String(push.id));
      // The next banner has to wait until this one is answered.
      const url = await showBanner(push);
      if (url) tell('push.opened', { url });
    }
  }
}

async function fetchPushes(): Promise<PhonePush[] | null> {
  const answer = await fetch(
    `/api/v1/scripted-phone/pushes/${pushToken()}?after=${localStorage.getItem(SHOWN_KEY) ?? 0}`,
  );
  return answer.ok ? (await answer.json()).pushes : null;
}
