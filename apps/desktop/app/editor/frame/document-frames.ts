// Builds the frames of the open page into the pane's holder and takes their messages. The newest frame is the one that
// counts: it is hidden until its page can be looked at, and the frames before it stay in sight until then.
import type { FrameChannel } from '#shared/frame/frame-channels.ts';
import { frameEnvelope, isFrameEnvelope } from '#shared/frame/frame-envelope.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { MOVED_FRAME_PARAM } from '#shared/shell/local-hosts.ts';
import { tellChosen } from './chosen-media.ts';
import { isFrameOrigin, previewUrlToFilePath } from './frame-address.ts';
import { createFrameReveal, type FrameReveal, reachableDocument } from './frame-reveal.ts';
import { FEATURES, SANDBOX } from './frame-rights.ts';
import { type FrameTarget, seenFrame, setEditorFrame } from './frame-target.ts';
import { takeFrameAhead } from './page-ahead.ts';
import { watchPageKeyboard } from './page-keyboard.ts';
import { notePassedOn, wasPressedIn } from './pressed-in-page.ts';
import { notePressBeside, noteSaid, noteSent } from './touched-page.ts';
import { atWaitingHost } from './waiting-frame.ts';

export interface FrameEvents {
  /** The frame's runtime has started to load its page: what it is told now is done as soon as that is there. */
  begun?(frame: FrameTarget): void;
  /** The frame's runtime has started: from now on it takes messages. */
  ready(frame: FrameTarget): void;
  /** The frame can be seen, and those before it are gone. */
  shown(): void;
  /** The page stands in it: until then, a frame that can be seen is empty. */
  drawn?(): void;
  loaded(frame: FrameTarget): void;
  /** The frame waits from now on. */
  aside?(frame: FrameTarget): void;
  /** The page was taken away, and is to be loaded anew. */
  missing?(): void;
  /** What has loaded isn't the page to be edited: the service has refused it, or failed. */
  failed?(): void;
  /** `wasPressed`: whether the page was pressed right before, where the browser tells. */
  message(channel: string, payload: unknown, wasPressed: boolean | null): void;
}

export interface DocumentFrames {
  /**
   * Loads an address into a new frame. Behind a preview, the frame in which the page is edited waits as it is. What others have written may do
   * less.
   */
  show(address: string, title: string, isPreview?: boolean, isByOthers?: boolean): void;
  /** Shows the frame again that waits behind the preview. False when there is none. */
  endPreview(): boolean;
  /** The page of the newest frame has another address. False when that frame can't be told: it must be loaded anew. */
  follow(address: string): Promise<boolean>;
  close(): void;
}

export function createDocumentFrames(holder: HTMLElement, events: FrameEvents): DocumentFrames {
  interface Built {
    frame: FrameTarget;
    reveal: FrameReveal;
    origin: string | null;
    isPreview: boolean;
  }
  let current: Built | null = null;
  let waiting: Built | null = null;
  const endWatching = watchPageKeyboard(holder, {
    shutOut() {
      dropWaiting();
      if (current) current.frame.isReady = false;
      holder.replaceChildren();
    },
    letIn: () => events.missing?.(),
  });

  const dropWaiting = () => {
    waiting?.frame.remove();
    waiting = null;
  };
  const hear = (event: MessageEvent<unknown>) => {
    const { source, origin, data } = event;
    if (!isFrameEnvelope(data) || !isFrameOrigin(origin)) return;
    // The last words may still be on their way when another frame is shown.
    const isLastWord = waiting?.frame.contentWindow === source && EDITS.has(data.channel);
    if (isLastWord) events.message(data.channel, data.args[0], wasPressedIn(event));
    if (!current || source !== current.frame.contentWindow) return;
    noteSaid(event);
    current.origin = origin;
    if (data.channel === 'frame:begun') events.begun?.(current.frame);
    if (data.channel === 'frame:ready') {
      current.frame.isReady = true;
      // First shown: a hidden frame can't be given the keyboard.
      current.reveal.tryRevealStyled();
      events.ready(current.frame);
      // Last: what it has just been told may decide what it shows.
      current.frame.send('frame:draw');
    }
    if (data.channel === 'frame:drawn') events.drawn?.();
    if (data.channel === 'keyboard:here') {
      current.frame.send('keyboard:yours', data.args[0] as number);
      return;
    }
    events.message(data.channel, data.args[0], wasPressedIn(event));
  };
  window.addEventListener('message', hear);
  const tellOfPress = () => {
    notePressBeside();
    if (current && document.activeElement === current.frame) current.frame.send('shell:pressed');
  };
  window.addEventListener('pointerdown', tellOfPress, true);
  window.addEventListener('keydown', notePressBeside, true);

  return {
    show(address, title, isPreview = false, isByOthers = false) {
      current?.reveal.moveOn();
      if (!isPreview) dropWaiting();
      else if (current?.frame.isReady && !current.isPreview) {
        dropWaiting();
        waiting = current;
        // Taken from it only when it is hidden, the keyboard would also leave the field that somebody has pressed by then.
        waiting.frame.blur();
        events.aside?.(waiting.frame);
      }
      const ahead = takeFrameAhead(address);
      const frame = asTarget(ahead?.frame ?? buildFrame(isByOthers), title);
      const shown = () => {
        if (waiting) hide(waiting.frame, true);
        for (const other of [...holder.children]) {
          if (other !== frame && other !== waiting?.frame) other.remove();
        }
        seenFrame.set(frame);
        events.shown();
        // A page without the runtime never says so.
        setTimeout(() => current === built && events.drawn?.(), frame.isReady ? DRAWN_WITHIN_MS : 0);
      };
      const built: Built = { frame, reveal: createFrameReveal(frame, shown), origin: null, isPreview };
      current = built;
      /** The last command that waits. Those after it stay behind it, as the person has pressed them. */
      let waits: Promise<void> | null = null;
      frame.send = (channel, ...args) => {
        // The address that was set is sent on to another origin: the frame's first message tells which.
        if (!built.origin) return;
        const { origin } = built;
        const post = () => frame.contentWindow?.postMessage(frameEnvelope(channel, args), origin);
        const action = channel === 'toolbar:action' ? (args[0] as ToolbarAction) : null;
        if (action) notePassedOn(action);
        noteSent(channel);
        const told = action && tellChosen(action, previewUrlToFilePath(frame.movedTo ?? address) ?? '');
        if (!told && !(waits && PRESSED.test(channel))) return post();
        const turn = Promise.all([waits, told]).then(() => {
          if (waits === turn) waits = null;
          post();
        });
        waits = turn;
      };
      const loaded = () => {
        if (current !== built || isBlank(frame)) return;
        events.loaded(frame);
        built.reveal.tryRevealStyled();
        if (!isPreview)
          setTimeout(() => current === built && !built.origin && events.failed?.(), BEGINS_WITHIN_MS);
      };
      frame.addEventListener('load', loaded);
      setEditorFrame(frame);
      if (ahead) {
        holder.moveBefore(frame, null);
        // Whoever listens to the page's frame begins to do so at the same moment.
        queueMicrotask(() => {
          for (const event of ahead.heard) event instanceof MessageEvent ? hear(event) : loaded();
        });
        return;
      }
      frame.src = isPreview ? address : atWaitingHost(address, frame);
      holder.append(frame);
    },
    endPreview() {
      if (!waiting) return false;
      current?.reveal.moveOn();
      current?.frame.remove();
      current = waiting;
      waiting = null;
      hide(current.frame, false);
      setEditorFrame(current.frame);
      seenFrame.set(current.frame);
      events.shown();
      events.drawn?.();
      return true;
    },
    async follow(address) {
      if (!current?.origin || !(current.frame.isReady || current.isPreview)) return false;
      const { frame, origin } = current;
      frame.movedTo = address;
      const path = new URL(address, location.href).pathname;
      // A frame with a host of its own may read only what lies beside its page.
      if (origin !== location.origin) {
        const query = new URLSearchParams({ [MOVED_FRAME_PARAM]: new URL(origin).hostname });
        await fetch(`${path}?${query}`, { method: 'POST' }).catch(() => {});
      }
      frame.send('page:moved', { path });
      return true;
    },
    close() {
      window.removeEventListener('message', hear);
      window.removeEventListener('pointerdown', tellOfPress, true);
      window.removeEventListener('keydown', notePressBeside, true);
      endWatching();
      current?.reveal.moveOn();
      current = null;
      waiting = null;
      setEditorFrame(null);
      seenFrame.set(null);
      holder.replaceChildren();
    },
  };
}

/** Commands and letters, and the keyboard itself: what is typed with that would come in front of them. */
const PRESSED = /^(?:toolbar:|page:paste$|keyboard:offered$)/;

/** A page in a window that nobody looks at never says that it is drawn. */
const DRAWN_WITHIN_MS = 3000;

/** A page that is edited has told of itself by the time that it has loaded; its message may come a little later. */
const BEGINS_WITHIN_MS = 1000;

/** What tells of the person's own changes. */
const EDITS: ReadonlySet<string> = new Set<FrameChannel>(['operation', 'content-changed']);

/** Without being loaded again, and without taking keys meanwhile. */
function hide(frame: FrameTarget, isHidden: boolean): void {
  frame.style.visibility = isHidden ? 'hidden' : '';
  frame.inert = isHidden;
}

function buildFrame(isByOthers: boolean): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.allow = FEATURES[isByOthers ? 'byOthers' : 'own'];
  frame.setAttribute('sandbox', SANDBOX);
  return frame;
}

function asTarget(built: HTMLIFrameElement, title: string): FrameTarget {
  const frame = built as FrameTarget;
  frame.isReady = false;
  frame.className = 'doc-frame';
  frame.title = title;
  frame.removeAttribute('style');
  return frame;
}

function isBlank(frame: HTMLIFrameElement): boolean {
  return reachableDocument(frame)?.location.href === 'about:blank';
}
