// Starts what the app needs inside the phone program. In a browser and in the desktop program it does nothing.
import { installAiConsentGuard } from '../consent/ai-guard.ts';
import { gpcOptsOutNow, setAppAnalyticsByNotice } from '../consent/cookies.ts';
import { resolveConsentRegion } from '../consent/region.ts';
import { createLogger } from '../log/logger.ts';
import { maybeCarryOnFirstLaunch } from '../sign-in/carry-session.ts';
import { runAgeAssurance } from './age.ts';
import { APP_FRONT_DOOR, appReplacesMarketingPath, openAppPath } from './app-path.ts';
import { claimNativeBridge, hasNativeCap, nativeCall, onNativeEvent } from './bridge.ts';
import { startChromeTint } from './chrome-tint.ts';
import { holdDocumentAtTop } from './document-hold.ts';
import { installAppTyping } from './keyboard.ts';
import { applyMobileConfig } from './mobile-config.ts';
import { ensureNativePushIfGranted, followPushPerson } from './push.ts';
import { receiveShared } from './share-target.ts';
import { showUpdateRequired } from './update-required.ts';
import { applyAppViewport } from './viewport.ts';

const CARRY_AFTER_MS = 900;
const PUSH_AFTER_MS = 4000;

const log = createLogger('native');
let isLeaving = false;

/** Once in a page load; false outside the phone program. Waits for no answer. */
export function bootNativeShell(): boolean {
  // The claim comes first because every capability counts as missing until it has succeeded. It
  // also answers true when repeated, so a second boot would add the hearers and timers below
  // again.
  if (!claimNativeBridge()) return false;
  // For "/" or "/pricing" nothing below starts, yet the answer is true: the page is inside the
  // phone program.
  if (appReplacesMarketingPath(location.pathname)) {
    log.info('marketing page inside the app → chat');
    isLeaving = true;
    location.replace(APP_FRONT_DOOR);
    return true;
  }
  installAppTyping();
  holdDocumentAtTop();
  applyAppViewport();
  startChromeTint();
  installAiConsentGuard();
  followPushPerson();
  void allowAnalyticsByNotice();
  void readMobileConfig();
  runAgeAssurance().catch((error) => log.warn('[age] check failed', error));

  // An event that nobody hears is dropped. These three are registered in one synchronous run, so
  // no event can be told between them.
  onNativeEvent('push.opened', ({ url }) => openAppPath(url));
  onNativeEvent('link.opened', ({ url }) => openAppPath(url));
  onNativeEvent('share.received', receiveShared);
  // A failure is swallowed here because nativeCall has already logged it.
  if (hasNativeCap('app.ready')) afterFirstPaint(() => void nativeCall('app.ready').catch(() => {}));
  setTimeout(() => void maybeCarryOnFirstLaunch(), CARRY_AFTER_MS);
  setTimeout(() => void ensureNativePushIfGranted(), PUSH_AFTER_MS);
  return true;
}

/** This page is being replaced by the app's front door: nothing more needs to start on it. */
export function isLeavingForFrontDoor(): boolean {
  return isLeaving;
}

async function allowAnalyticsByNotice(): Promise<void> {
  // Where the region requires consent the answer is false; elsewhere an opt-out signal alone makes
  // it false.
  const region = await resolveConsentRegion();
  setAppAnalyticsByNotice(!region.requiresConsent && !gpcOptsOutNow());
}

async function readMobileConfig(): Promise<void> {
  try {
    const response = await fetch('/api/v1/mobile/config', { credentials: 'omit' });
    // A failed response becomes null, which switches off no capabilities and sets no floor. With a
    // minShell of 1.10, shell 1.9 is below the floor, since 9 is less than 10.
    const { belowFloor, storeUrl } = applyMobileConfig(response.ok ? await response.json() : null);
    // Awaited inside the try, so that a notice that fails to show is logged too.
    if (belowFloor) await showUpdateRequired(storeUrl);
  } catch (error) {
    log.warn('mobile config unavailable', error);
  }
}

function afterFirstPaint(run: () => void): void {
  // The first callback runs before its frame is painted, the second one frame later.
  requestAnimationFrame(() => requestAnimationFrame(run));
}
