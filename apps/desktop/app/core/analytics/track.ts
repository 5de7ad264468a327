// The one road by which the shell tells what people do. An event goes out only with consent; while the person has still
// to be asked, it waits in memory for the answer.
import { hasAnalyticsConsent, needsConsentPrompt } from '../consent/cookies.ts';
import { resolveConsentRegion } from '../consent/region.ts';
import { inLocalWorkspaceView } from '../host/host.ts';
import { COOKIE_CONSENT_EVENT } from '../window-events.ts';
import { makeEvent, type TrackOptions } from './analytics-event.ts';
import { queueEvent } from './event-buffer.ts';
import { countEvent } from './event-census.ts';
import { getSessionId, resendPendingSessionStart } from './visit.ts';
import { noteSignedUp } from './visitor.ts';

export const MOST_HELD = 100;

/** Never throws, and never waits for the network. In the workspace on this computer, nothing is counted. */
export function track(name: string, options: TrackOptions = {}): void {
  if (typeof window === 'undefined' || inLocalWorkspaceView()) return;
  try {
    countEvent(name, options);
    report({ name, options, ts: Date.now() });
  } catch {
    // Counting never disturbs what is counted.
  }
}

/** An event from before the person's answer, with the time at which it happened. */
interface HeldEvent {
  name: string;
  options: TrackOptions;
  ts: number;
}

let held: HeldEvent[] = [];
let isListening = false;

function report(happened: HeldEvent): void {
  if (!hasAnalyticsConsent()) {
    if (!needsConsentPrompt()) return;
    bindConsentListener();
    if (held.length < MOST_HELD) held.push(happened);
    return;
  }
  const { name, options, ts } = happened;
  resendPendingSessionStart();
  if (name === 'account_creation' && options.status === 'succeeded') noteSignedUp(Date.now());
  queueEvent(makeEvent(name, options, getSessionId(), ts));
}

/** The person answers, or their region turns out to need no answer. */
function bindConsentListener(): void {
  if (isListening) return;
  isListening = true;
  window.addEventListener(COOKIE_CONSENT_EVENT, (event) => {
    settle((event as CustomEvent<{ choice?: string } | null>).detail?.choice === 'all');
  });
  void resolveConsentRegion().then(() => {
    if (!needsConsentPrompt()) settle(hasAnalyticsConsent());
  });
}

function settle(isAllowed: boolean): void {
  const events = held;
  held = [];
  if (isAllowed) for (const event of events) report(event);
}
