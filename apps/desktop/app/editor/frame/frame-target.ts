// The document frame of the open page, as the shell sees it: an iframe on an origin of its own, into which the
// shell can only send messages. The pane gives each frame that it builds a `send`.

export type SendToFrame = (channel: string, ...args: unknown[]) => void;

export type FrameTarget = HTMLIFrameElement & { send: SendToFrame };

/** Sends one message. A missing frame, or one that cannot take it, is ignored. */
export function sendToFrame(frame: Element | null | undefined, channel: string, ...args: unknown[]): void {
  try {
    if (isFrameTarget(frame)) frame.send(channel, ...args);
  } catch {
    // A frame that is on its way out takes no messages.
  }
}

export function isFrameTarget(frame: Element | null | undefined): frame is FrameTarget {
  return frame != null && 'send' in frame && typeof frame.send === 'function';
}
