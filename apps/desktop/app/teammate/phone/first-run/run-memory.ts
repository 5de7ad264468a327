// Whether the person has been through the phone's first run on this device.
import { PHONE_FIRST_RUN_KEY } from '../../../core/session/kept-of-person.ts';
import { createStore } from '../../../core/store.ts';

export const isPhoneRunOver = createStore(read());

export function phoneRunIsOver(): void {
  isPhoneRunOver.set(true);
  try {
    localStorage.setItem(PHONE_FIRST_RUN_KEY, '1');
  } catch {
    // It comes back with the next page.
  }
}

function read(): boolean {
  try {
    return localStorage.getItem(PHONE_FIRST_RUN_KEY) !== null;
  } catch {
    return false;
  }
}
