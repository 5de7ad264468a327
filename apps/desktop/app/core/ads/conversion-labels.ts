// Which conversions the service has set up for reporting, and under which labels the ad platforms know them.
import { isRecord } from '#shared/values/is-record.ts';
import { pause } from '../pause.ts';

/** What comes with the pixel snippets of the web pages. */
export interface PixelPayload {
  /** By conversion key: a destination label, or an object with `sendTo`. */
  conversions?: unknown;
  /** Names of the Meta events that are switched on. */
  metaEvents?: unknown;
}

export interface ConversionAction {
  /** The destination label. */
  sendTo: string;
  value?: number;
  currency?: string;
}

/** How long a report waits for them. */
export const LABELS_WAIT_MS = 5000;

export function takeLabels({ conversions, metaEvents }: PixelPayload): void {
  if (isRecord(conversions)) actions = normalise(conversions);
  const names: unknown[] = Array.isArray(metaEvents) ? metaEvents : [];
  switchedOn = new Set(names.filter((name) => typeof name === 'string'));
  arrived();
}

export function actionFor(conversion: string): ConversionAction | undefined {
  return actions[conversion];
}

export function isMetaEventOn(name: string): boolean {
  return switchedOn.has(name);
}

/** Settles when they have arrived, or when it makes no sense to wait longer. */
export function whenLabelsKnown(): Promise<void> {
  return Promise.race([arrival, pause(LABELS_WAIT_MS)]);
}

/** Leaves out what has no label. */
export function normalise(conversions: unknown): Record<string, ConversionAction> {
  const kept: Record<string, ConversionAction> = {};
  for (const [key, value] of isRecord(conversions) ? Object.entries(conversions) : []) {
    if (typeof value === 'string' && value.trim()) kept[key] = { sendTo: value.trim() };
    if (isRecord(value) && typeof value.sendTo === 'string' && value.sendTo.trim()) {
      kept[key] = value as unknown as ConversionAction;
    }
  }
  return kept;
}

let actions: Record<string, ConversionAction> = {};
let switchedOn = new Set<string>();
let arrived: () => void;
const arrival = new Promise<void>((resolve) => {
  arrived = resolve;
});
