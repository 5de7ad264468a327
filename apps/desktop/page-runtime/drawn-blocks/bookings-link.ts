/**
 * Whoever manages a booking finds the way to it on the published page, too. The page itself knows nobody: a hidden page of the
 * service says who looks at it.
 */
import { ROLE_PROBE, type RoleProbeMessage } from '#shared/service/role-probe.ts';
import { part } from './draw-blocks.ts';

/** Without an answer there is no link. */
const WAITS_MS = 15_000;

/** `probe` is the address of that page. Answers the place in which the link appears. */
export function bookingsLink(probe: string, words: string): HTMLElement {
  const place = part('p', 'manage');
  const address = new URL(probe, location.href);
  const frame = document.createElement('iframe');
  Object.assign(frame, { src: address.href, hidden: true, tabIndex: -1, title: '' });
  const hear = ({ source, origin, data }: MessageEvent<Partial<RoleProbeMessage> | null>): void => {
    if (source !== frame.contentWindow || origin !== address.origin || data?.type !== ROLE_PROBE) return;
    end();
    const { role, viewUrl } = data;
    if (!role || !viewUrl || !URL.canParse(viewUrl, address.origin)) return;
    const view = new URL(viewUrl, address.origin);
    if (view.origin !== address.origin) return;
    const link = part('a', '', words) as HTMLAnchorElement;
    Object.assign(link, { href: view.href, target: '_blank', rel: 'noopener' });
    place.append(link);
  };
  const end = (): void => {
    clearTimeout(timer);
    removeEventListener('message', hear);
    frame.remove();
  };
  const timer = setTimeout(end, WAITS_MS);
  addEventListener('message', hear);
  document.body.append(frame);
  return place;
}
