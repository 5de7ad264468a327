// The phone's contacts: the sample people whom the service knows, and some whom it doesn't.
import { showSheet } from '../screen/system-sheet.ts';
import { readSwitches, setSwitches } from '../switches.ts';
import type { Answers } from './answers.ts';
import { refuse } from './refusal.ts';

/**
 * Answers the app's contact questions from a fixed list of people, subject to the contacts switch.
 * Status and permission work on the switch alone, while hashes, lookup and find first pass through
 * a check that refuses unless access is authorized. Numbers are put into international form and
 * then digested, so the app can compare digests and get back just the people who match. Picking
 * and composing go through the phone's own sheet.
 */
const CONTACTS = [
  { name: 'Ben (work)', phones: ['+44 7700 900102'] },
  { name: 'Chiara', phones: ['+44 7700 900103'] },
  { name: 'Dana Novak', phones: ['07700 900104'] },
  { name: 'Grandma', phones: ['01632 960011'] },
  { name: 'Plumber', phones: [] },
  { name: 'Tran Minh', phones: ['+84 24 3825 0000', '+84 91 234 5678'] },
];

export function contactAnswers(): Answers<`contacts.${string}`> {
  // Reads the switch anew at each call, so a permission changed meanwhile counts at once. Any
  // state but authorized, even one not yet asked about, throws denied.
  const known = () => (readSwitches().contacts === 'authorized' ? CONTACTS : refuse('denied'));
  // Gives one entry for each number, not for each person: Tran Minh yields two and Plumber none.
  const hashed = async (cc: string) =>
    Promise.all(
      known().flatMap(({ name, phones }) =>
        phones.map(async (phone) => ({ h: await digestOf(international(phone, cc)), name, phone })),
      ),
    );
  return {
    'contacts.status': async () => ({ access: readSwitches().contacts }),
    async 'contacts.authorize'() {
      if (readSwitches().contacts === 'notDetermined') {
        const answer = await showSheet({
          title: 'Tiravel would like to see your contacts',
          text: 'Their numbers leave this phone only as digests.',
          choices: ['Allow', 'Don’t allow'],
        });
        setSwitches({ contacts: answer === 'Allow' ? 'authorized' : 'denied' });
      }
      return { access: readSwitches().contacts };
    },
    async 'contacts.hashes'({ cc }) {
      const all = await hashed(cc);
      // Here total counts people, including those without a number, so it needn't equal the number
      // of hashes.
      return { hashes: all.map(({ h }) => h), total: known().length };
    },
    'contacts.lookup': async ({ cc, hashes }) => ({
      contacts: (await hashed(cc)).filter(({ h }) => hashes.includes(h)),
    }),
    'contacts.find': async ({ name }) => ({
      contacts: known().filter((one) => one.name.toLowerCase().includes(name.toLowerCase())),
    }),
    // Choosing by hand needs no permission, so this uses the list directly. Cancel is nobody's
    // name and gives an empty list.
    async 'contacts.pick'() {
      const name = await showSheet({
        title: 'Contacts',
        choices: [...CONTACTS.map((one) => one.name), 'Cancel'],
      });
      return { contacts: CONTACTS.filter((one) => one.name === name) };
    },
    async 'contacts.compose'({ phone, body }) {
      const answer = await showSheet({ title: `Message to ${phone}`, text: body, choices: ['Send', 'Cancel'] });
      return { result: answer === 'Send' ? 'sent' : 'cancelled' };
    },
  };
}

/**
 * A number with a plus keeps its country; any other loses one leading zero and gets cc, which must
 * come without a plus. With cc 44, 07700 900104 becomes +447700900104.
 */
function international(phone: string, cc: string): string {
  const digits = phone.replace(/[^\d+]/g, '');
  return digits.startsWith('+') ? digits : `+${cc}${digits.replace(/^0/, '')}`;
}

async function digestOf(text: string): Promise<string> {
  const bytes = new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text)));
  return bytes.toHex();
}
