// The address is kept in step with what is on screen without ever reloading. Reading or writing it never throws:
// an unreadable query counts as empty, and a refused change leaves the screen as it is.
import { isDemoHost } from '#shared/shell/local-hosts.ts';

/** The parameters of a query text, or none when it cannot be read. */
export function readQuery(query: string): URLSearchParams {
  try {
    return new URLSearchParams(query);
  } catch {
    return new URLSearchParams();
  }
}

/** The parameters of the page's own address. */
export function addressQuery(): URLSearchParams {
  return typeof location === 'undefined' ? new URLSearchParams() : readQuery(location.search);
}

/** "?" and the query, or nothing when it is empty. */
export function queryText(params: URLSearchParams): string {
  const text = params.toString();
  return text && `?${text}`;
}

/**
 * Changes the query of the current history entry in place. `change` answers false when there is nothing to write.
 * The fragment stays unless another one is given.
 */
export function editQuery(
  change: (params: URLSearchParams) => boolean,
  fragment?: string,
  write: (address: string) => void = replaceAddress,
): void {
  try {
    const params = readQuery(location.search);
    if (!change(params)) return;
    write(location.pathname + queryText(params) + (fragment ?? location.hash));
  } catch {
    // No window, or the browser refuses the change.
  }
}

/** Replaces the current history entry and keeps its state, unless another state is given. Answers why it was refused. */
export function replaceAddress(address: string, state: unknown = history.state): unknown {
  try {
    history.replaceState(state, '', address);
    stayHere();
    tellOfChange();
  } catch (error) {
    // The place on screen holds; the address follows with the next change.
    return error;
  }
}

/**
 * Adds a history entry, so that Back leads to where the person is now. It keeps the state that it is given. Answers why it was
 * refused.
 */
export function pushAddress(address: string, state: object = {}): unknown {
  return push(address, state);
}

/** Adds an entry for something that opens over the place, so that Back closes it. */
export function pushOverPlace(address: string): void {
  push(address, { over: isSpare(here) ? here.over : currentAddress() });
}

/**
 * What had opened over the place is closed. Its entry can't be taken out of the history; it says the same as the one
 * below it now, so the next place takes it over, and Back passes it.
 */
export function leaveOverPlace(address: string): void {
  const state = history.state as Entry | null;
  replaceAddress(address, state?.over === undefined ? state : { ...state, isSpare: true });
}

/** For the moment when the person moved through the history. True when they are on their way further back. */
export function passSpareEntry(): boolean {
  const left = here;
  leftAddress = hereAddress;
  stayHere();
  if (!isSpare(left) || left.over !== currentAddress()) return false;
  history.back();
  return true;
}

/** For the moment when the person moved through the history: back to where they were. */
export function returnOverPlace(): void {
  pushOverPlace(leftAddress);
}

/** What the current entry holds, for another entry that leads to the same place. */
export function placeState(): unknown {
  if (!history.state) return history.state;
  const { over, isSpare, ...state } = history.state as Entry;
  return state;
}

/** Hears of what is written here and of Back and Forward, until the function that it answers is called. */
export function onAddressChange(hear: () => void): () => void {
  hearers.add(hear);
  window.addEventListener('popstate', hear);
  return () => {
    hearers.delete(hear);
    window.removeEventListener('popstate', hear);
  };
}

interface Entry {
  /** The address of the place over which something was opened with this entry. */
  over?: string;
  /** That has been closed. */
  isSpare?: boolean;
}

/** The entry that the person is on. Once they have moved, the browser no longer knows which one they have left. */
let here: Entry | null = typeof history === 'undefined' ? null : history.state;
let hereAddress = typeof location === 'undefined' ? '' : currentAddress();
let leftAddress = hereAddress;

const hearers = new Set<() => void>();

function push(address: string, state: Entry): unknown {
  try {
    if (address === currentAddress()) return;
    if (isSpare(here)) history.replaceState(state, '', address);
    // A frame shares its history with the page around it.
    else if (isDemoFrame()) history.replaceState({}, '', address);
    else history.pushState(state, '', address);
    stayHere();
    tellOfChange();
  } catch (error) {
    // The place on screen holds, as above.
    return error;
  }
}

function isDemoFrame(): boolean {
  return isDemoHost(location.hostname) && window.parent !== window;
}

function stayHere(): void {
  here = history.state;
  hereAddress = currentAddress();
}

function isSpare(entry: Entry | null): entry is Entry {
  return entry?.isSpare === true;
}

function currentAddress(): string {
  return location.pathname + location.search + location.hash;
}

function tellOfChange(): void {
  for (const hear of hearers) hear();
}
