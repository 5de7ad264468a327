/**
 * The frame's one line to the shell that holds it. Messages go to the shell's origin only and are taken from there
 * only; a failed send or a failing handler never reaches the work that caused it.
 *
 * The page's own scripts run beside this one and must not read what the shell sends (a sign-in token is among it).
 * So the link listens first, stops every message of the shell, and uses the browser functions that it kept from
 * before any page script ran.
 */
import {
  type FrameChannel,
  type FramePayload,
  type FrameToHost,
  type HostChannel,
  type HostToFrame,
  REMOTE_OPERATION,
} from '#shared/frame/frame-channels.ts';
import { FRAME_IPC, shellOriginFor } from '#shared/frame/frame-envelope.ts';
import { stampReport } from '../collaboration/report-stamp.ts';
import { textEditing } from '../neighbours/text-editing.ts';

export type HostHandler<C extends HostChannel> = (...args: HostToFrame[C]) => void;

/** What carries messages out of the frame. Tests put their own here. */
export type HostPost = (channel: string, args: unknown[]) => void;

/** Sends one message to the shell. Without a shell it does nothing. */
export function postToHost<C extends FrameChannel>(channel: C, ...payload: FramePayload<C>): void {
  postToHostOr(() => {}, channel, ...payload);
}

/** The same, for senders that say in their own words that a message did not leave. */
export function postToHostOr<C extends FrameChannel>(
  failed: (error: unknown) => void,
  channel: C,
  ...payload: FramePayload<C>
): void {
  try {
    post(channel, payload.length ? [stamped(channel, payload[0] as FrameToHost[C])] : []);
  } catch (error) {
    failed(error);
  }
}

/** Calls the handler for each message of the shell on this channel. Answers how to stop. */
export function onHostMessage<C extends HostChannel>(channel: C, handler: HostHandler<C>): () => void {
  const hearing = (handlers[channel] ??= []) as HostHandler<C>[];
  hearing.push(handler);
  return () => {
    const at = hearing.indexOf(handler);
    if (at >= 0) hearing.splice(at, 1);
  };
}

/** Runs before anybody else hears a message of the shell. */
export function onEveryHostMessage(run: (channel: string) => void): void {
  beforeEach.push(run);
}

/** Must run before any script of the page. */
export function installHostLink(frame: Window = window): void {
  const host = frame.parent;
  if (host === frame) return;
  const origin = shellOriginFor(frame.origin);
  const send = host.postMessage;
  // What opens something needs a press in the page, of which the shell hears by this.
  const to = { targetOrigin: origin, includeUserActivation: true };
  post = (channel, args) => apply(send, host, [{ type: FRAME_IPC, channel, args }, to]);
  // A parsed page may still wait for its scripts: `readyState` says no more of it then.
  const page = frame.document;
  let isLoading = page.readyState === 'loading';
  const whenLoaded = (run: () => void) => page.addEventListener('DOMContentLoaded', run, { once: true });
  if (isLoading) whenLoaded(() => (isLoading = false));
  frame.addEventListener(
    'message',
    (event) => {
      if (apply(sourceOf, event, []) !== host || apply(originOf, event, []) !== origin) return;
      const data = apply(dataOf, event, []) as HostMessage | null;
      if (typeof data !== 'object' || data === null) return;
      if (data.type === FRAME_IPC && typeof data.channel === 'string' && isList(data.args)) {
        apply(stopEvent, event, []);
        const { channel, args } = data;
        // All that it could be about is there then, and has been told of.
        if (isLoading) whenLoaded(() => hear(channel, args));
        else hear(channel, args);
      } else if (data.type === REMOTE_OPERATION) {
        apply(stopEvent, event, []);
        hear(REMOTE_OPERATION, [data.op]);
      }
    },
    true,
  );
}

/**
 * Puts another carrier in the shell's place and answers how a message of the shell reaches the frame then. A frame that has the
 * keyboard again gets its sign at once, unless `givesKeyboard` is false.
 */
export function replaceHost(
  carrier: HostPost,
  { givesKeyboard = true } = {},
): (channel: string, args: unknown[]) => void {
  post = (channel, args) => {
    if (givesKeyboard && channel === 'keyboard:here') hear('keyboard:yours', args);
    else carrier(channel, args);
  };
  return hear;
}

/** An envelope, or a collaborator's operation on its own. */
interface HostMessage {
  type?: unknown;
  channel?: unknown;
  args?: unknown[];
  op?: unknown;
}

let post: HostPost = () => {};

const beforeEach: ((channel: string) => void)[] = [];
const handlers: Record<string, HostHandler<never>[]> = Object.create(null);

const { apply, getOwnPropertyDescriptor } = Reflect;
const isList = Array.isArray;
const stopEvent = Event.prototype.stopImmediatePropagation;
const dataOf = getterOf('data');
const sourceOf = getterOf('source');
const originOf = getterOf('origin');

function getterOf(name: 'data' | 'source' | 'origin'): () => unknown {
  return getOwnPropertyDescriptor(MessageEvent.prototype, name)!.get!;
}

function hear(channel: string, args: unknown[]): void {
  const hearing = handlers[channel];
  if (!hearing) return;
  const guarded = (run: () => void) => {
    try {
      run();
    } catch (error) {
      console.warn(`[frame] "${channel}" failed:`, String(error).slice(0, 200));
    }
  };
  for (const run of beforeEach) guarded(() => run(channel));
  for (let i = 0; i < hearing.length; i++) guarded(() => apply(hearing[i]!, null, args));
}

/** Reports about the page's content say which document they were made on. */
function stamped<C extends FrameChannel>(channel: C, payload: FrameToHost[C]): unknown {
  if (channel !== 'operation' && channel !== 'content-changed') return payload;
  return { ...(payload as object), ...stampReport(textEditing.editingElement()) };
}
