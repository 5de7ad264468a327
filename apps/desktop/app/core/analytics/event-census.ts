// Counts how often each kind of event happens, for everybody alike: how many, never who.
import { labelOr, UNKNOWN } from '#shared/telemetry/labels.ts';
import { apiBase } from '../service/api-address.ts';
import { credentialHeaders } from '../service/api-client.ts';
import type { TrackOptions } from './analytics-event.ts';
import { type CountBuffer, type CountRow, createCountBuffer } from './count-buffer.ts';

export interface EventCount extends CountRow {
  name: string;
  surface: string;
  status: string;
}

export const EVENT_CENSUS_MAX_ROWS = 100;

export function countEvent(name: string, { surface, status }: TrackOptions): void {
  const label = (text: string | undefined): string => (text ? labelOr(text, UNKNOWN) : '');
  theCensus().add([{ name: label(name), surface: label(surface), status: label(status), n: 1 }]);
}

/** Calls `flush` with true whenever the page is hidden or left: it may not come back. */
export function flushOnHide(flush: (keepalive: boolean) => void): void {
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') flush(true);
  });
  window.addEventListener('pagehide', () => flush(true));
}

/** For counts that go to the service; a batch that it refuses is done with. */
export async function postCounts(route: string, body: string, keepalive: boolean): Promise<boolean> {
  const response = await fetch(apiBase() + route, {
    method: 'POST',
    credentials: 'same-origin',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body,
    keepalive,
  });
  return response.ok || (response.status >= 400 && response.status < 500);
}

let census: CountBuffer<EventCount> | undefined;

function theCensus(): CountBuffer<EventCount> {
  if (census) return census;
  const made = createCountBuffer<EventCount>(
    {
      tag: 'event-census',
      keyOf: ({ name, surface, status }) => `${name}|${surface}|${status}`,
      maxRows: EVENT_CENSUS_MAX_ROWS,
    },
    {
      canSend: () => true,
      send: (body, keepalive) => postCounts('/log/counts', body, keepalive),
      setTimer: (run, ms) => setTimeout(run, ms),
      clearTimer: (timer) => clearTimeout(timer as number),
    },
  );
  flushOnHide((keepalive) => void made.flush(keepalive));
  return (census = made);
}
