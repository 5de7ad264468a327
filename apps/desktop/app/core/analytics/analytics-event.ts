// One thing that happened, as the service gets it. Whatever a caller hands over, texts that are no labels stay here.
import { idOr, labelOr, shapedText, UNKNOWN } from '#shared/telemetry/labels.ts';
import { isCampaignKey } from '../ads/campaign.ts';
import { stored } from '../host/device-storage.ts';
import { appVersion } from '../service/app-version.ts';
import type { AnalyticsContext } from './device-context.ts';
import { isRegistered } from './registered.ts';
import { VISIT_KEYS } from './stored.ts';
import { getAnonId } from './visitor.ts';

export interface TrackOptions {
  /** The part of the program that reports. */
  surface?: string;
  status?: string;
  pageId?: string;
  workspaceId?: string;
  /** Numbers, yes or no, and labels. */
  properties?: Record<string, unknown>;
}

export interface AnalyticsEvent {
  name: string;
  surface: string | null;
  userType: 'registered' | 'guest';
  status: string | null;
  anonId: string;
  sessionId: string;
  pageId: string | null;
  workspaceId: string | null;
  appVersion: string | null;
  properties: Record<string, unknown>;
  context: AnalyticsContext;
  /** Milliseconds since 1970. */
  ts: number;
}

export function makeEvent(name: string, options: TrackOptions, sessionId: string, ts: number): AnalyticsEvent {
  return {
    name: labelOr(name, UNKNOWN),
    surface: labelOr(options.surface, null),
    userType: isRegistered() ? 'registered' : 'guest',
    status: labelOr(options.status, null),
    anonId: getAnonId(),
    sessionId,
    pageId: idOr(options.pageId, null),
    workspaceId: idOr(options.workspaceId, null),
    appVersion: appVersion() ?? null,
    properties: gated(options.properties ?? {}),
    context: storedContext(),
    ts,
  };
}

/** Of a campaign, the words are those of its link. */
function gated(properties: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(properties).map(([key, value]) => [key, isCampaignKey(key) ? value : gatedValue(value)]),
  );
}

function gatedValue(value: unknown): unknown {
  if (typeof value === 'string') return shapedText(value);
  if (Array.isArray(value)) return value.map(gatedValue);
  return typeof value === 'object' && value !== null ? gated(value as Record<string, unknown>) : value;
}

function storedContext(): AnalyticsContext {
  try {
    return JSON.parse(stored(VISIT_KEYS.context) ?? '{}') as AnalyticsContext;
  } catch {
    return {};
  }
}
