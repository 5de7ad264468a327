// Shows the notifications that the service pushes, and takes a click on any of the app's notifications to a window of
// the app. A click never fails: whatever goes wrong, a window comes forward or a new one opens.
import { withParams } from '#shared/text/query.ts';
import { splitSwAction, swAction } from '../../core/boot/notification-action.ts';

/** The worker as far as notifications need it. */
export interface NotificationsWorker {
  location: { origin: string };
  clients: {
    matchAll(options: { type: 'window'; includeUncontrolled: boolean }): Promise<readonly AppWindow[]>;
    openWindow?(address: string): Promise<unknown>;
  };
  registration: {
    showNotification(title: string, options: ShownOptions): Promise<void>;
  };
}

type ShownOptions = NotificationOptions & {
  renotify?: boolean;
  actions?: { action: string; title: string }[];
};

export interface AppWindow {
  url: string;
  focus(): Promise<unknown>;
  navigate?(address: string): Promise<unknown>;
  postMessage?(message: unknown): void;
}

export interface ClickedNotification {
  /** `ask`: the teammate's ask that its buttons answer. */
  data?: { url?: unknown; ask?: unknown } | null;
  close(): void;
}

/** Where a click leads that names no place. */
export const HOME = '/app/';

/** The teammate's screen answers an ask in place. */
const TEAMMATE = /^\/(?:teammate|tiravel)\/?$/;

/** Settles when the person has their window. `action` is that of the button that was pressed; none for the rest of it. */
export async function openFromNotification(
  worker: NotificationsWorker,
  notification: ClickedNotification,
  action = '',
): Promise<void> {
  try {
    notification.close();
    const { origin } = worker.location;
    const { url: given, ask } = notification.data ?? {};
    const answer = textOf(ask) ? splitSwAction(action) : null;
    const wanted = answer ? `/teammate${withParams('', { ask: String(ask), ...answer })}` : textOf(given);
    const target = new URL(wanted ?? HOME, origin).href;
    const windows = await worker.clients.matchAll({ type: 'window', includeUncontrolled: true });
    const own = windows.filter(({ url }) => URL.canParse(url) && new URL(url).origin === origin);
    const teammate = answer ? own.find(({ url }) => TEAMMATE.test(new URL(url).pathname)) : undefined;
    if (teammate?.postMessage) {
      await teammate.focus();
      teammate.postMessage({ type: 'ask', id: ask, action });
      return;
    }
    const [open] = own;
    if (!open) {
      await worker.clients.openWindow?.(target);
      return;
    }
    await open.focus();
    await open.navigate?.(target);
  } catch {
    // The window that came forward is enough.
  }
}

/** Each pushed message must be shown, also one that can't be read. */
export async function showPushed(worker: NotificationsWorker, text: string): Promise<void> {
  const { title, body, tag, url, ask, actions } = read(text);
  const kind = textOf(tag);
  await worker.registration.showNotification(textOf(title) ?? 'Lumivex', {
    body: textOf(body),
    icon: '/app-icon.png',
    data: { url: textOf(url), ...(textOf(ask) && { ask }) },
    actions: textOf(ask) ? buttonsIn(actions) : [],
    // One that takes the place of an older one is heard, too.
    ...(kind && { tag: kind, renotify: true }),
  });
}

/** Each with what it does and the token that proves the press. */
function buttonsIn(actions: unknown): { action: string; title: string }[] {
  return (Array.isArray(actions) ? actions : []).flatMap((told) => {
    const { act, at, title } = Object(told) as Record<string, unknown>;
    const [name, words] = [textOf(act), textOf(title)];
    return name && words ? [{ action: swAction(name, textOf(at)), title: words }] : [];
  });
}

function read(text: string): Record<string, unknown> {
  try {
    return Object(JSON.parse(text));
  } catch {
    return {};
  }
}

function textOf(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined;
}
