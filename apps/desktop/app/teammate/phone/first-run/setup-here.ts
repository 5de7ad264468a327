// How far this device is set up for the teammate, and what its first run has to offer.
import { isNativeShell, nativeInfo } from '../../../core/phone/bridge.ts';
import {
  nativePushAvailable,
  type PushPermission,
  refreshNativePushPermission,
} from '../../../core/phone/push.ts';
import { contactsCaps } from '../../onboarding/invites/contacts-calls.ts';
import { nativeBridge, type PhoneBridge } from '../native/capabilities.ts';
import { phoneShellVersion, shellPhotosBridge } from '../native/phone-shell.ts';
import { phoneMediaConfig } from '../search/media-config.ts';
import { phoneMediaAllowed } from '../search/media-gate.ts';
import { phonePhotos } from '../search/photos-access.ts';

/** In this order. */
export type SetupStep = 'signed-in' | 'notify' | 'photos';

export interface FirstRunFacts {
  /** The person may be asked for their photos. */
  photos: boolean;
  /** What they have allowed of their photos. */
  photosAccess: string | null;
  push: boolean;
  pushPermission: PushPermission | null;
  /** The person has one that finds their files. */
  hasComputer: boolean;
  /** Contacts can be searched for people who are here. */
  friends: boolean;
  /** The person knows how to ask. */
  answered: boolean;
}

export async function setupStepHere(isPhone: boolean, bridge: PhoneBridge = nativeBridge): Promise<SetupStep> {
  if (!(await isNotified(isPhone, bridge))) return 'signed-in';
  if (!isPhone || !bridge.has('photos.status')) return 'notify';
  const status = await bridge.call('photos.status', null).catch(() => null);
  return ['authorized', 'limited'].includes(status?.access ?? '') ? 'photos' : 'notify';
}

/** What a report of a day says of this device, besides its counts. */
export async function surfaceHere() {
  const isPhone = isNativeShell();
  const { platform: os, shell: version } = nativeInfo() ?? {};
  const setup = await setupStepHere(isPhone);
  return { surface: isPhone ? 'phone' : 'browser', setup, ...(os && { os, version }) };
}

async function isNotified(isPhone: boolean, bridge: PhoneBridge): Promise<boolean> {
  if (!isPhone || !bridge.has('push.status')) return globalThis.Notification?.permission === 'granted';
  const status = await bridge.call('push.status', null).catch(() => null);
  return ['granted', 'provisional'].includes(status?.permission ?? '');
}

export async function readFacts(hasComputer: boolean, answered: boolean): Promise<FirstRunFacts> {
  const bridge = shellPhotosBridge();
  const library = phonePhotos(bridge);
  const photos =
    library.available() &&
    bridge.has('photos.authorize') &&
    phoneMediaAllowed(await phoneMediaConfig(), phoneShellVersion());
  const push = nativePushAvailable();
  const [status, pushPermission] = await Promise.all([
    photos ? library.status().catch(() => null) : null,
    push ? refreshNativePushPermission() : null,
  ]);
  const photosAccess = status?.access ?? null;
  return { photos, photosAccess, push, pushPermission, hasComputer, friends: contactsCaps().find, answered };
}
