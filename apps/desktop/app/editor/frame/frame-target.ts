// The document frame of the open page, as the shell sees it: an iframe on an origin of its own, into which the
// shell can only send messages. The pane gives each frame that it builds a `send`.
import type { HostChannel, HostToFrame } from '#shared/frame/frame-channels.ts';
import { createStore } from '../../core/store.ts';

export type SendToFrame = <C extends HostChannel>(channel: C, ...args: HostToFrame[C]) => void;

export type FrameTarget = HTMLIFrameElement & {
  send: SendToFrame;
  /** Its runtime has started: it takes messages and answers them. */
  isReady: boolean;
  /** Where its page lies now, when that was moved after the frame had loaded it. */
  movedTo?: string;
};

let shown: FrameTarget | null = null;
let since = { at: 0, wasPressed: false };

/** The open page's frame from when it can be seen: a hidden one takes no keyboard. Told by the pane alone. */
export const seenFrame = createStore<FrameTarget | null>(null);

/** The frame that holds the open page at this moment; null while there is none that takes messages. */
export function editorFrame(): FrameTarget | null {
  return shown?.isConnected ? shown : null;
}

/** For the pane alone. */
export function setEditorFrame(frame: FrameTarget | null): void {
  if (frame && frame !== shown)
    since = { at: performance.now(), wasPressed: navigator.userActivation?.isActive ?? false };
  shown = frame;
}

/** When the last page came, and whether the person had pressed something right before. */
export function frameSince(): Readonly<typeof since> {
  return since;
}

/** Sends one message to the open page's frame. Without a frame it is lost, and nobody needs to know. */
export const toEditorFrame: SendToFrame = (channel, ...args) => sendToFrame(editorFrame(), channel, ...args);

/** Sends one message. A missing frame, or one that cannot take it, is ignored. */
export function sendToFrame<C extends HostChannel>(
  frame: Element | null | undefined,
  channel: C,
  ...args: HostToFrame[C]
): void {
  try {
    if (isFrameTarget(frame)) frame.send(channel, ...args);
  } catch {
    // A frame that is on its way out takes no messages.
  }
}

export function isFrameTarget(frame: Element | null | undefined): frame is FrameTarget {
  return frame != null && 'send' in frame && typeof frame.send === 'function';
}
