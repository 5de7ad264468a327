// What the person's settings need of the application around them.
export interface AccountSettingsHost {
  /** Runs what may give the person's pages another address, while nothing is written to them. */
  whileMoving<T>(change: () => Promise<T>): Promise<T>;
  /** `remove` ends the account at the service; afterwards, this device forgets the person. */
  endAccount(remove: () => Promise<unknown>): Promise<void>;
}
