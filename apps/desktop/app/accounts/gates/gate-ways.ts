// Where gates lead: on into the app, or to an account first and then back to the gate.
import type { MouseEvent } from 'react';
import { isPlainClick } from '../../core/boot/app-links.ts';

/** Back doesn't return to the gate. */
export function leaveFor(address: string): void {
  location.replace(address);
}

/** For a link that leads on by way of an account: Back doesn't return to the gate either, once it has been passed. */
export function leaveByLink(event: MouseEvent<HTMLAnchorElement>): void {
  if (!isPlainClick(event.nativeEvent)) return;
  event.preventDefault();
  leaveFor(event.currentTarget.href);
}

export function signInAddress(next: string = here()): string {
  return `/login?next=${encodeURIComponent(next)}`;
}

export function signUpAddress(next: string = here()): string {
  return `/signup?next=${encodeURIComponent(next)}`;
}

function here(): string {
  return location.pathname + location.search;
}
