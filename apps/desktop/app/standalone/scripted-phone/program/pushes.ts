// Notifications: the permission, this phone's address for them, and the banner of one that has come.
import { showSheet } from '../screen/system-sheet.ts';
import { readSwitches, setSwitches } from '../switches.ts';
import { refuse } from './refusal.ts';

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
      if (readSwitches().pushes === 'denied') refuse('denied');
      const { platform } = readSwitches();
      return { token: pushToken(), platform, environment: 'sandbox', bundle: 'scripted-phone' };
    },
  };
}

/** Where the service sends this phone's notifications. */
export function pushToken(): string {
  const token = localStorage.getItem(TOKEN_KEY) ?? crypto.randomUUID().replaceAll('-', '');
  localStorage.setItem(TOKEN_KEY, token);
  return token;
}
