// "/book/<workspace>": the address that a business gives to those who want to book with it.
import { bookingHostHtml } from '#shared/page/making/booking-host-page.ts';
import { formerlyAt } from '../publishing/site-host.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { bookingsOf } from './bookings.ts';

/** Null for another address. */
export function bookingPage(pathname: string, workspaces: readonly Workspace[]): Response | null {
  const slug = /^\/book\/([\w-]+)$/.exec(pathname)?.[1];
  const workspace = slug && (workspaces.find((one) => one.slug === slug) ?? formerlyAt(workspaces, slug));
  const own = workspace && bookingsOf(workspace).own;
  if (!own) return null;
  const html = bookingHostHtml(own.name, own.publicId);
  const headers = { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' };
  return new Response(html, { headers });
}
