// While the window has nothing else to do, a frame without a page waits out of sight, on a host of its own, with the page
// runtime read. The page that is opened next gets that host: it needn't begin with a new process of the browser, nor with the
// runtime, and can be typed in much sooner.
import { isFrameEnvelope } from '#shared/frame/frame-envelope.ts';
import { localFamilyOf, WAITING_FRAME, WAITING_HOST_PARAM } from '#shared/shell/local-hosts.ts';
import { isFrameOrigin } from './frame-address.ts';

interface Waiting {
  /** Holds the frame where nothing of the app finds it. */
  holder: HTMLElement;
  host: string | null;
}

/** A page that is being opened comes first. */
const NEXT_AFTER_MS = 4000;
/** Once it is there, the next one is got ready soon: whoever looks through several pages stays on each for a second or so. */
const LOADED_MS = 400;
/** The page's host is at work by then, or the page doesn't come. */
const GONE_AFTER_MS = 10_000;
/** In a window that nobody looks at, it would only take memory. */
const KEPT_UNSEEN_MS = 60_000;

let waiting: Waiting | null = null;
let leaving: ReturnType<typeof setTimeout> | undefined;

/** From now on, one waits while the window is looked at. Where pages have no hosts of their own there is nothing to gain. */
export async function keepFrameWaiting(): Promise<void> {
  if (!localFamilyOf(location.host) || matchMedia('(pointer: coarse)').matches) return;
  document.addEventListener('visibilitychange', followWindow);
  begin();
}

function followWindow(): void {
  clearTimeout(leaving);
  if (document.hidden) leaving = setTimeout(letGo, KEPT_UNSEEN_MS);
  else setTimeout(begin, NEXT_AFTER_MS);
}

function letGo(): void {
  waiting?.holder.remove();
  waiting = null;
}

function begin(): void {
  if (waiting || document.hidden) return;
  const holder = document.createElement('div');
  holder.hidden = true;
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', 'allow-scripts allow-same-origin');
  const made: Waiting = { holder, host: null };
  waiting = made;
  addEventListener('message', function hear({ source, origin, data }) {
    if (source !== frame.contentWindow || !isFrameEnvelope(data) || !isFrameOrigin(origin)) return;
    removeEventListener('message', hear);
    made.host = new URL(origin).hostname;
  });
  frame.src = WAITING_FRAME;
  holder.attachShadow({ mode: 'closed' }).append(frame);
  document.body.append(holder);
}

/** The address at which this frame gets the waiting host; the same address when none is ready. */
export function atWaitingHost(address: string, frame: HTMLIFrameElement): string {
  if (!waiting?.host) return address;
  const { holder, host } = waiting;
  waiting = null;
  const end = () => {
    holder.remove();
    setTimeout(begin, LOADED_MS);
  };
  frame.addEventListener('load', end, { once: true });
  setTimeout(end, GONE_AFTER_MS);
  setTimeout(begin, NEXT_AFTER_MS);
  return `${address}&${WAITING_HOST_PARAM}=${host}`;
}
