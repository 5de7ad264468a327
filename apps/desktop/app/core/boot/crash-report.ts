// Tells the service what kind of fault has broken a screen or a page.
import { shapeStoredPath } from '#shared/telemetry/address-shapes.ts';
import { type ClientErrorReport, VALID_KINDS } from '#shared/telemetry/client-errors.ts';
import { maskMessage } from '#shared/telemetry/message-mask.ts';
import { LOG_ROUTE } from '../analytics/event-buffer.ts';
import { ANON_ID_KEY } from '../analytics/stored.ts';
import { hasAnalyticsConsent } from '../consent/cookies.ts';
import { stored } from '../host/device-storage.ts';
import { isLocalContext } from '../host/host.ts';
import { messageOf } from './message-of.ts';

/** Tells the service once that the shell broke, in words without content. */
export function beaconRuntimeError(error: unknown): void {
  beacon('root_render', messageOf(error), framesOf(error));
}

/**
 * For a failure in a page's own scripts. What those say may be anybody's words, so only the class of the fault and its
 * place are told.
 */
export function beaconPageRuntimeError(
  { kind, line, col }: ClientErrorReport,
  fault: { class: string; source?: string },
): void {
  if (isLocalContext() || !VALID_KINDS.has(kind)) return;
  beacon(`page_${kind}`, '', typeof line === 'number' ? `${line}:${Number(col) || 0}` : '', fault);
}

function beacon(kind: string, message: string, stack: string, more?: Record<string, string>): void {
  const mayTellMore = hasConsent();
  const anonId = mayTellMore ? stored(ANON_ID_KEY) : null;
  const event = {
    name: 'runtime_error',
    anonId: anonId ?? `boundary-${Date.now().toString(36)}`,
    properties: {
      kind,
      message: maskMessage(message).slice(0, 500),
      stack: stack.slice(0, 1000),
      ...more,
      ...(mayTellMore ? { path: shapeStoredPath(location.pathname) } : {}),
    },
    context: mayTellMore ? { userAgent: navigator.userAgent.slice(0, 200) } : {},
  };
  try {
    fetch(LOG_ROUTE, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ events: [event] }),
      keepalive: true,
    }).catch(() => {});
  } catch {
    // The person's way on matters more than the report.
  }
}

/** The functions and places of our own scripts. The message, which a stack repeats, has been masked once already. */
function framesOf(error: unknown): string {
  const stack = (error as Error | null)?.stack;
  if (typeof stack !== 'string') return '';
  const frames = stack.split('\n').filter((line) => /:\d+:\d+\)?$/.test(line));
  return frames.map((line) => line.trim().replace(/[a-z-]+:\/\/\S*\//i, '')).join('\n');
}

function hasConsent(): boolean {
  try {
    return hasAnalyticsConsent();
  } catch {
    return false;
  }
}
