// What was shared to the app from others, and waits until the app takes it.
import type { PhoneFile } from '../../../teammate/phone/native/capabilities.ts';

interface OutboxItem {
  p: string | null;
  files: PhoneFile[];
}

const KEY = 'scripted-phone:outbox';

export function takeOutbox(): OutboxItem[] {
  const items = JSON.parse(localStorage.getItem(KEY) ?? '[]') as OutboxItem[];
  localStorage.removeItem(KEY);
  return items;
}

/** `p` is the person for whom it is meant, by their handle. */
export function putIntoOutbox(item: OutboxItem): void {
  const items = JSON.parse(localStorage.getItem(KEY) ?? '[]') as OutboxItem[];
  localStorage.setItem(KEY, JSON.stringify([...items, item]));
}
