// How the phone is set: what its person has allowed, and what it can do at all. The browser keeps it, and every page of the
// phone hears of a change.

export interface PhoneSwitches {
  platform: 'ios' | 'android';
  photos: 'notDetermined' | 'authorized' | 'limited' | 'denied';
  contacts: 'notDetermined' | 'authorized' | 'denied';
  pushes: 'default' | 'granted' | 'provisional' | 'denied';
  /** The fingerprint: "refuses" is a finger that it doesn't know. */
  biometrics: 'asks' | 'refuses' | 'missing';
  /** An old program knows nothing of filters, and can do less. */
  program: 'new' | 'old';
}

export const SWITCHES_KEY = 'scripted-phone';

const AT_FIRST: PhoneSwitches = {
  platform: 'ios',
  photos: 'notDetermined',
  contacts: 'notDetermined',
  pushes: 'default',
  biometrics: 'asks',
  program: 'new',
};

export function readSwitches(): PhoneSwitches {
  try {
    return { ...AT_FIRST, ...JSON.parse(localStorage.getItem(SWITCHES_KEY) ?? '{}') };
  } catch {
    return AT_FIRST;
  }
}

export function setSwitches(change: Partial<PhoneSwitches>): void {
  localStorage.setItem(SWITCHES_KEY, JSON.stringify({ ...readSwitches(), ...change }));
}
