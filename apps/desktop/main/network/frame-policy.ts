// Lets the service's pages and media show inside the editor, and tells the page that holds the frames where they go.
import { deviceAiLog } from '#shared/device-ai/device-log.ts';
import type { Contents, DesktopHost, Partition, RequestType } from '../../platform/host.ts';

/** What a page shows of other places. */
export const EMBEDDED: ReadonlySet<RequestType> = new Set([
  'image',
  'media',
  'font',
  'stylesheet',
  'script',
  'object',
]);

/** Gives the function that puts a contents under the policy. */
export function createEditorFramePolicy(host: DesktopHost, apiOrigin: string): (contents: Contents) => void {
  const registered = new Map<Partition, Set<number>>();

  return function installEditorFramePolicy(contents) {
    let ids = registered.get(contents.partition);
    if (!ids) {
      ids = new Set();
      registered.set(contents.partition, ids);
      allowFrames(host, contents.partition, apiOrigin, ids);
    }
    ids.add(contents.id);
    contents.on('gone', () => ids.delete(contents.id));
    contents.on('frame-navigation', ({ url, frame }) => {
      if (!frame?.inTopFrame || !contents.isAlive()) return;
      try {
        contents.send('ai-device:frame-navigation', { frameId: frame.id, frameName: frame.name, url });
      } catch {
        deviceAiLog.warn('frame-navigation-delivery-failed');
      }
    });
  };
}

function allowFrames(
  host: DesktopHost,
  partition: Partition,
  apiOrigin: string,
  ids: ReadonlySet<number>,
): void {
  host.filterRequests(partition, {
    received({ url, type, contentsId, headers }) {
      const { origin, pathname } = new URL(url);
      if (origin !== apiOrigin || !pathname.startsWith('/api/v1/') || !ids.has(contentsId)) return;
      if (EMBEDDED.has(type)) headers.set('Cross-Origin-Resource-Policy', 'cross-origin');
      if (type === 'frame' && pathname.startsWith('/api/v1/preview/')) allowFraming(headers);
    },
  });
}

/** Our documents have hosts of their own, so "the same origin" would keep them out; a stricter word stays. */
function allowFraming(headers: Headers): void {
  const values =
    headers
      .get('x-frame-options')
      ?.split(',')
      .map((value) => value.trim()) ?? [];
  const kept = values.filter((value) => value.toLowerCase() !== 'sameorigin');
  headers.delete('x-frame-options');
  if (kept.length > 0) headers.set('x-frame-options', kept.join(', '));
}
