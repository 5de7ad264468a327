/** The group whose members are picked one by one: a wrapper that the person has gone into. */

let entered: HTMLElement | null = null;

export function enteredGroup(): HTMLElement | null {
  if (entered && !entered.isConnected) entered = null;
  return entered;
}

/** Null leaves the group. */
export function enterGroup(group: HTMLElement | null): void {
  entered = group;
}
