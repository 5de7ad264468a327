// What the teammate's hosts refuse, as their screens tell it apart.

export class NotAnAskError extends Error {
  override name = 'NotAnAskError';
  readonly code = 'NOT_AN_ASK';

  constructor() {
    super('[teammate-ask] the answer was not an ask');
  }
}

/** Nothing is sealed to a device whose key has changed, until the person has accepted the new one. */
export class KeyChangedError extends Error {
  override name = 'KeyChangedError';
  readonly code: string = 'KEY_CHANGED';
  readonly deviceId: string;

  constructor(deviceId: string) {
    super(`[teammate-pins] the key of device ${deviceId.slice(0, 8)} has changed`);
    this.deviceId = deviceId;
  }
}

/** While the person compared its code. */
export class KeyChangedAgainError extends KeyChangedError {
  override name = 'KeyChangedAgainError';
  override readonly code = 'KEY_CHANGED_AGAIN';
}

/** This program is too old for what was asked, or has none that could do it. */
export class HostError extends Error {
  override name = 'HostError';
  readonly code: string;

  constructor(message: string, code: string) {
    super(message);
    this.code = code;
  }
}
