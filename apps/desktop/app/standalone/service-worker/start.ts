// The web app's service worker: notifications and nothing else. It keeps no copies of the app, so a new build is never
// held back.
import {
  type ClickedNotification,
  type NotificationsWorker,
  openFromNotification,
  showPushed,
} from './notifications.ts';

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
  notification: ClickedNotification;
  action?: string;
  data?: { text(): string } | null;
}

const worker = self as unknown as NotificationsWorker & {
  skipWaiting(): Promise<void>;
  clients: { claim(): Promise<void> };
};

on('install', () => worker.skipWaiting());
on('activate', () => worker.clients.claim());
on('notificationclick', ({ notification, action }) => openFromNotification(worker, notification, action));
on('push', ({ data }) => showPushed(worker, data?.text() ?? ''));

/** The worker is kept alive until the work is done. */
function on(name: string, work: (event: WorkerEvent) => Promise<unknown>): void {
  self.addEventListener(name, (event) => (event as WorkerEvent).waitUntil(work(event as WorkerEvent)));
}
