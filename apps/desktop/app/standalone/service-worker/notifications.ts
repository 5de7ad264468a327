// Shows the notifications that the service pushes, and takes a click on any of the app's notifications to a window of
// the app. A click never fails: whatever goes wrong, a window comes forward or a new one opens.

/** The worker as far as notifications need it. */
export interface NotificationsWorker {
  location: { origin: string };
  clients: {
    matchAll(options: { type: 'window'; includeUncontrolled: boolean }): Promise<readonly AppWindow[]>;
    openWindow?(address: string): Promise<unknown>;
  };
  registration: {
    showNotification(title: string, options: NotificationOptions & { renotify?: boolean }): Promise<void>;
  };
}

export interface AppWindow {
  url: string;
  focus(): Promise<unknown>;
  navigate?(address: string): Promise<unknown>;
}

export interface ClickedNotification {
  data?: { url?: unknown } | null;
  close(): void;
}

/** Where a click leads that names no place. */
export const HOME = '/app/';

/** Settles when the person has their window. */
export async function openFromNotification(
  worker: NotificationsWorker,
  notification: ClickedNotification,
): Promise<void> {
  try {
    notification.close();
    const { origin } = worker.location;
    const wanted = notification.data?.url;
    const target = new URL(typeof wanted === 'string' && wanted ? wanted : HOME, origin).href;
    const windows = await worker.clients.matchAll({ type: 'window', includeUncontrolled: true });
    const open = windows.find(({ url }) => URL.canParse(url) && new URL(url).origin === origin);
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
  const { title, body, tag, url } = read(text);
  const kind = textOf(tag);
  await worker.registration.showNotification(textOf(title) ?? 'Lumivex', {
    body: textOf(body),
    icon: '/app-icon.png',
    data: { url: textOf(url) },
    // One that takes the place of an older one is heard, too.
    ...(kind && { tag: kind, renotify: true }),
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
