// What kind of device a visit is made with. Each field is read on its own: one that can't be read is left out.
import { shapeReferrer } from '#shared/telemetry/address-shapes.ts';

export interface AnalyticsContext {
  userAgent?: string;
  browserName?: string;
  os?: string;
  deviceType?: string;
  timezone?: string;
  langHeader?: string;
  viewportW?: number;
  viewportH?: number;
  screenW?: number;
  screenH?: number;
  dpr?: number;
  /** Scheme and host of the site that the visitor came from. */
  referrer?: string;
}

/** Empty without a window. */
export function captureContext(): AnalyticsContext {
  if (typeof window === 'undefined') return {};
  const agent = (): string => navigator.userAgent.slice(0, 500);
  const readers: { [Field in keyof AnalyticsContext]-?: () => AnalyticsContext[Field] } = {
    userAgent: agent,
    browserName: () => firstOf(BROWSERS, agent()),
    os: () => firstOf(SYSTEMS, agent()),
    deviceType: () => firstOf(DEVICES, agent()),
    timezone: () => Intl.DateTimeFormat().resolvedOptions().timeZone,
    langHeader: () => navigator.language,
    viewportW: () => Math.round(window.innerWidth || 0),
    viewportH: () => Math.round(window.innerHeight || 0),
    screenW: () => Math.round(window.screen?.width || 0),
    screenH: () => Math.round(window.screen?.height || 0),
    dpr: () => Math.round((window.devicePixelRatio || 1) * 100) / 100,
    referrer: () => (cameFromElsewhere() ? (shapeReferrer(document.referrer) ?? undefined) : undefined),
  };
  const context: Record<string, unknown> = {};
  for (const [field, read] of Object.entries(readers)) {
    try {
      const value = read();
      if (value !== undefined) context[field] = value;
    } catch {
      // The field is left out.
    }
  }
  return context;
}

export function cameFromElsewhere(): boolean {
  return document.referrer !== '' && !document.referrer.startsWith(location.origin);
}

/** The first word whose pattern fits. More exact ones come first: most browsers call themselves several names. */
type Classes = [word: string, pattern: RegExp][];

const BROWSERS: Classes = [
  ['edge', /Edg(?:e|A|iOS)?\//],
  ['opera', /OPR\/|Opera/],
  ['samsung', /SamsungBrowser\//],
  ['firefox', /Firefox\/|FxiOS\//],
  ['chrome', /Chrome\/|CriOS\/|Chromium\//],
  ['safari', /Safari\//],
  ['other', /^/],
];
const SYSTEMS: Classes = [
  ['ios', /iPhone|iPad|iPod/],
  ['android', /Android/],
  ['windows', /Windows/],
  ['chromeos', /CrOS/],
  ['macos', /Mac OS X|Macintosh/],
  ['linux', /Linux|X11/],
  ['other', /^/],
];
const DEVICES: Classes = [
  ['tablet', /iPad|Tablet|Android(?!.*Mobile)/],
  ['mobile', /Mobi|iPhone|iPod/],
  ['desktop', /^/],
];

function firstOf(classes: Classes, agent: string): string | undefined {
  return classes.find(([, pattern]) => pattern.test(agent))?.[0];
}
