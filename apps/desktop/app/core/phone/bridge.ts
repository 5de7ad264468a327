// The way to the phone program around the page: its capabilities, called by name, and its events. In a browser and in
// the desktop program there is none: every question here is answered with no, and nothing happens.
import { createLogger } from '../log/logger.ts';

export interface NativeShellInfo {
  protocol: number;
  /** The version of the phone program. */
  shell: string;
  build: string;
  platform: 'ios' | 'android';
  /** The capabilities that it offers. */
  caps: string[];
}

const ERROR_CODES = ['cancelled', 'unavailable', 'denied', 'bad_args', 'unknown_capability', 'failed'] as const;

/** "cancelled": the person closed a system sheet. That is their choice, and no failure. */
export type NativeErrorCode = (typeof ERROR_CODES)[number];

export class NativeCallError extends Error {
  override name = 'NativeCallError';
  readonly code: NativeErrorCode;

  constructor(code: NativeErrorCode, message: string = code) {
    super(message);
    this.code = code;
  }
}

interface NativeChannel {
  call(name: string, args: unknown): Promise<unknown>;
}

interface NativeBridge {
  claim?(): Partial<NativeChannel> | null;
  info?: Partial<Record<keyof NativeShellInfo, unknown>>;
}

const log = createLogger('native');
let channel: NativeChannel | null = null;
let info: NativeShellInfo | null = null;
let disabled: ReadonlySet<string> = new Set();
const hearers = new Map<string, Set<(data: never) => void>>();
let isPulling = false;

/** Takes the bridge for this page, which has it from then on. Only a top window may, and only one of them. */
export function claimNativeBridge(
  view: Pick<Window, 'LXNative' | 'top'> | undefined = globalThis.window,
): boolean {
  if (channel) return true;
  const bridge = view?.LXNative as NativeBridge | undefined;
  if (!bridge?.claim || !bridge.info || !isTopWindow(view!)) return false;
  const claimed = bridge.claim();
  if (typeof claimed?.call !== 'function') {
    log.warn('bridge already claimed — staying web');
    return false;
  }
  channel = claimed as NativeChannel;
  info = infoFrom(bridge.info);
  try {
    document.documentElement.setAttribute('data-native-shell', info.platform);
  } catch {
    // Styles for the phone are missed; the app works.
  }
  log.info('inside the app', info.platform, info.shell, info.caps.length);
  if (hearers.size > 0) startEventLoop();
  return true;
}

/** Null before a claim. */
export function nativeInfo(): NativeShellInfo | null {
  return info;
}

export function isNativeShell(): boolean {
  return channel !== null;
}

export function hasNativeCap(name: string): boolean {
  return info?.caps.includes(name) === true && !disabled.has(name);
}

/** The service switches these off; the ones that it switched off before are on again. */
export function disableNativeCaps(names: readonly string[]): void {
  disabled = new Set(names);
}

/** Rejects with a `NativeCallError`. */
export async function nativeCall<Result = unknown>(name: string, args: unknown = null): Promise<Result> {
  if (!channel || !hasNativeCap(name)) throw new NativeCallError('unavailable', `no capability ${name}`);
  try {
    return (await channel.call(name, args)) as Result;
  } catch (error) {
    const failure = callErrorFrom(error);
    if (failure.code !== 'cancelled') log.warn('native call failed', name, failure.code);
    throw failure;
  }
}

/** Hears an event of the phone program until the function that it answers is called. */
export function onNativeEvent<Data = Record<string, unknown>>(
  name: string,
  hear: (data: Data) => void,
): () => void {
  const others = hearers.get(name) ?? new Set();
  hearers.set(name, others.add(hear));
  startEventLoop();
  return () => void others.delete(hear);
}

const LONGEST_PAUSE_MS = 5000;
const PAUSE_STEP_MS = 200;
const MOST_FAILURES = 20;

/** Keeps asking for the next event, one question at a time. */
export function startEventLoop(): void {
  if (isPulling || !hasNativeCap('events.wait')) return;
  isPulling = true;
  void pullEvents().finally(() => {
    isPulling = false;
  });
}

async function pullEvents(): Promise<void> {
  for (let failures = 0; channel; ) {
    try {
      const event = await channel.call('events.wait', null);
      failures = 0;
      tellEvent(event);
    } catch {
      failures++;
      if (failures > MOST_FAILURES) {
        log.warn('event pull stopped', failures);
        return;
      }
      await new Promise((resolve) => setTimeout(resolve, Math.min(LONGEST_PAUSE_MS, failures * PAUSE_STEP_MS)));
    }
  }
}

function tellEvent(event: unknown): void {
  const { name, data = {} } = (event ?? {}) as { name?: unknown; data?: unknown };
  if (typeof name !== 'string' || !name) return;
  for (const hear of [...(hearers.get(name) ?? [])]) {
    try {
      hear((data ?? {}) as never);
    } catch (error) {
      log.error('native event handler threw', name, error);
    }
  }
}

function callErrorFrom(error: unknown): NativeCallError {
  const { code, message } = (typeof error === 'object' && error !== null ? error : {}) as Record<
    string,
    unknown
  >;
  const raw = [error, code, message].find((text): text is string => typeof text === 'string' && text !== '');
  const known = ERROR_CODES.find((word) => raw?.startsWith(word)) ?? 'failed';
  return new NativeCallError(known, typeof message === 'string' && message ? message : (raw ?? ''));
}

function infoFrom(given: Partial<Record<keyof NativeShellInfo, unknown>>): NativeShellInfo {
  const { protocol, shell, build, platform, caps } = given;
  return {
    protocol: Number(protocol) || 0,
    shell: String(shell || '0.0.0'),
    build: String(build ?? ''),
    platform: platform === 'android' ? 'android' : 'ios',
    caps: Array.isArray(caps) ? caps.map(String) : [],
  };
}

/** A document frame may reach the bridge, but never takes it. */
function isTopWindow(view: Pick<Window, 'top'>): boolean {
  try {
    return view.top === view;
  } catch {
    return false;
  }
}
