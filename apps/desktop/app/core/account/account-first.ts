// Whether newcomers may try the service before they make an account. While the service wants the account first, nobody
// is made a guest, and the guests there are get asked before they create anything.
import { apiBase } from '../service/api-address.ts';

let isOn = false;

/** As the service said last; off until it has answered. */
export function accountFirst(): boolean {
  return isOn;
}

/** Asks afresh. Never fails: without an answer the last one holds. */
export async function refreshAccountFirst(): Promise<boolean> {
  try {
    const response = await fetch(`${apiBase()}/platform-flags/public?for=account-first`);
    if (response.ok) isOn = (await response.json())?.accountFirst === true;
  } catch {
    // The last answer holds.
  }
  return isOn;
}

export function guestMintAllowed(newcomer: { hadAccount: boolean; accountFirst: boolean }): boolean {
  return !newcomer.hadAccount && !newcomer.accountFirst;
}
