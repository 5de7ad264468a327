// The page's end of the line. The function is written into the page as text, ahead of the bridge script, so it uses
// nothing from around it but the page's own globals.

import type { WindowClosing } from '#shared/shell/window-closing.ts';
import type { BridgeFacts } from '#shared/shell/window-ipc.ts';
import type { FromPage, ToPage } from './line-protocol.ts';

export interface ClientLine {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  on(channel: string, hear: (...args: unknown[]) => void): () => void;
  readonly facts: BridgeFacts;
  /** It was there, and isn't now. */
  isLost(): boolean;
}

/**
 * Opens the line with a ticket. It comes back by itself when it drops; what was asked and not answered is asked
 * again then. After a minute without an answer the questions fail.
 */
export function openLine(
  path: string,
  ticket: string,
  facts: BridgeFacts,
  events = { leaving: 'leaving', closing: 'closing' },
): ClientLine {
  const page = globalThis as unknown as Page;
  const hearers = new Map<string, Set<(...args: unknown[]) => void>>();
  const asked = new Map<number, { text: string; done(value: unknown): void; fail(error: Error): void }>();
  const unsent: string[] = [];
  let socket: WebSocket | null = null;
  let pass = `ticket=${ticket}`;
  let failures = 0;
  let lastId = 0;
  let look = { focused: false, shown: false };
  let watch: ReturnType<typeof setInterval> | undefined;
  let driven = false;
  let mayLeave = false;
  let isAskingOthers = false;

  connect();
  for (const event of ['focus', 'blur']) page.addEventListener(event, () => setTimeout(tellLook));
  page.document.addEventListener('visibilitychange', tellLook);
  page.addEventListener('beforeunload', stayAtFirst);
  let resized: ReturnType<typeof setTimeout> | undefined;
  page.addEventListener('resize', () => {
    clearTimeout(resized);
    resized = setTimeout(() => socket?.send(JSON.stringify(look)), 400);
  });
  return {
    facts,
    isLost: () => socket === null && pass !== `ticket=${ticket}`,
    invoke: (channel, ...args) =>
      new Promise((done, fail) => {
        const ask = ++lastId;
        const text = JSON.stringify({ ask, channel, args } satisfies FromPage);
        asked.set(ask, { text, done, fail });
        say(text);
      }),
    send: (channel, ...args) => say(JSON.stringify({ tell: channel, args } satisfies FromPage)),
    on(channel, hear) {
      if (!hearers.has(channel)) hearers.set(channel, new Set());
      hearers.get(channel)!.add(hear);
      return () => void hearers.get(channel)!.delete(hear);
    },
  };

  function connect(): void {
    const next = new WebSocket(`ws://${page.location.host}${path}?${pass}`);
    next.onmessage = ({ data }) => hear(next, JSON.parse(data));
    next.onclose = () => {
      socket = null;
      if (++failures < 16) setTimeout(connect, Math.min(50 * 2 ** failures, 5000));
      else failAll();
    };
  }

  function hear(from: WebSocket, message: ToPage): void {
    if ('token' in message) {
      // Once the program has ended, anybody on this computer can answer in its place: they are told nothing.
      if (message.ticket !== ticket) return void from.close();
      pass = `token=${message.token}`;
      driven = message.driven;
      failures = 0;
      socket = from;
      for (const { text } of asked.values()) if (!unsent.includes(text)) from.send(text);
      for (const text of unsent.splice(0)) from.send(text);
      look = { focused: false, shown: false };
      tellLook();
    } else if ('save' in message) {
      void saveAll();
    } else if ('event' in message) {
      for (const one of [...(hearers.get(message.event) ?? [])]) one(...message.args);
    } else {
      const question = asked.get(message.answer);
      asked.delete(message.answer);
      if ('failure' in message) question?.fail(new Error(message.failure));
      else question?.done(message.value);
    }
  }

  function say(text: string): void {
    if (socket) socket.send(text);
    else unsent.push(text);
  }

  function failAll(): void {
    for (const question of asked.values()) question.fail(new Error('Lumivex is no longer running'));
    asked.clear();
    unsent.length = 0;
  }

  /**
   * The last letters are still in a frame, and a page that leaves has no time to fetch them. The main process can tell
   * a closing from a reload: it lets the page go on, or has it save first.
   */
  function stayAtFirst(event: Event): void {
    // A page that nobody has touched can't hold its window.
    if (isAskingOthers || !socket || !driven || !page.navigator.userActivation.hasBeenActive) return;
    const isSaved = mayLeave;
    mayLeave = false;
    if (isSaved || page.dispatchEvent(new Event(events.leaving, { cancelable: true }))) return;
    isAskingOthers = true;
    const asks = !page.dispatchEvent(new Event('beforeunload', { cancelable: true }));
    isAskingOthers = false;
    socket.send(JSON.stringify({ leaving: true, asks } satisfies FromPage));
    event.preventDefault();
  }

  async function saveAll(): Promise<void> {
    const waits: Promise<unknown>[] = [];
    const detail: WindowClosing = { waitUntil: (done) => void waits.push(done) };
    page.dispatchEvent(new CustomEvent(events.closing, { detail }));
    await Promise.allSettled(waits);
    mayLeave = true;
    say(JSON.stringify({ saved: true } satisfies FromPage));
  }

  /** While a frame of the page has the focus, the page hears nothing of it leaving: so we look. */
  function tellLook(): void {
    const now = { focused: page.document.hasFocus(), shown: page.document.visibilityState === 'visible' };
    if (now.focused !== look.focused || now.shown !== look.shown) socket?.send(JSON.stringify((look = now)));
    clearInterval(watch);
    if (now.focused && page.document.activeElement?.tagName === 'IFRAME') watch = setInterval(tellLook, 1000);
  }
}

/** What this needs of a page; the platform's other code knows no document. */
interface Page {
  addEventListener(event: string, hear: (event: Event) => void): void;
  dispatchEvent(event: Event): boolean;
  location: { host: string };
  navigator: { userActivation: { hasBeenActive: boolean } };
  document: {
    hasFocus(): boolean;
    visibilityState: string;
    activeElement: { tagName: string } | null;
    addEventListener(event: string, hear: () => void): void;
  };
}
