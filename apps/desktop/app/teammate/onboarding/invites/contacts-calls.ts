// The contacts of the phone, and text messages to them: by the phone's own program, or as far as a browser lets a page.
import type { PhoneBridge, PhoneContact } from '../../phone/native/capabilities.ts';
import { nativeBridge } from '../../phone/native/capabilities.ts';

export type { PhoneContact };

/** Which of it the phone's program offers. */
export function contactsCaps({ has }: PhoneBridge = nativeBridge) {
  return {
    find: (['contacts.status', 'contacts.authorize', 'contacts.hashes', 'contacts.lookup'] as const).every(has),
    text: has('contacts.compose'),
    pick: has('contacts.pick'),
  };
}

export function contactsCalls({ call }: PhoneBridge = nativeBridge) {
  return {
    status: async () => (await call('contacts.status', null)).access,
    /** Asks the person. */
    authorize: async () => (await call('contacts.authorize', null)).access,
    hashes: (cc: string) => call('contacts.hashes', { cc }),
    lookup: async (cc: string, hashes: string[]) =>
      (await call('contacts.lookup', { cc, hashes })).contacts ?? [],
    pick: async (max: number) => (await call('contacts.pick', { max })).contacts ?? [],
    /** "sent", or how else the message has ended. */
    compose: async (phone: string, body: string) => (await call('contacts.compose', { phone, body })).result,
  };
}

export type ContactsCalls = ReturnType<typeof contactsCalls>;

/** Whether the person lets the app read some of their contacts, or all. */
export function readable(access: string): boolean {
  return access === 'authorized' || access === 'limited';
}

/** One that can be dialled; null where the contact has none. */
export function bestPhone(phones: readonly string[]): string | null {
  return phones.map(dialled).find((phone) => phone.length >= SHORTEST) ?? null;
}

const SHORTEST = 5;
const dialled = (phone: string) => phone.replace(/[^\d+]/g, '');

/** Opens the phone's messages. Nothing but a number gets into the address. */
export function smsHref(phone: string | null, body: string): string {
  return `sms:${phone ? dialled(phone) : ''}?&body=${encodeURIComponent(body)}`;
}

interface ContactsManager {
  select(
    what: readonly ['name', 'tel'],
    options: { multiple: boolean },
  ): Promise<{ name?: string[]; tel?: string[] }[]>;
}

const managerOf = () => (globalThis.navigator as { contacts?: Partial<ContactsManager> } | undefined)?.contacts;

export function hasBrowserPicker(): boolean {
  return typeof managerOf()?.select === 'function';
}

/** Empty when the person has chosen nobody. */
export async function browserPick(): Promise<PhoneContact[]> {
  const picked = (await managerOf()?.select?.(['name', 'tel'], { multiple: true })) ?? [];
  return picked.map(({ name, tel }) => ({ name: name?.[0] ?? '', phones: tel ?? [] }));
}
