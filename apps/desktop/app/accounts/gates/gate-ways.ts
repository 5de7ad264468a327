// Where gates lead: on into the app, or to an account first and then back to the gate.

/** Back doesn't return to the gate. */
export function leaveFor(address: string): void {
  location.replace(address);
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
