// Whether whatever is reported comes from somebody with an account.

/** The shell says how to tell a person with an account from a guest. Until then, everybody is a guest. */
export function setRegisteredTest(test: () => boolean): void {
  isIt = test;
}

export function isRegistered(): boolean {
  return isIt();
}

let isIt = (): boolean => false;
