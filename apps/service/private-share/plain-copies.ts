// Pages that the desktop program copies into a workspace bring every kind of file that they show. Others may send only
// pictures and sounds this way.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { json } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { uploadRoutes } from '../../desktop/main/local-api/routes/uploads.ts';
import { COPY_CLIENT } from '../../desktop/main/private-share/cloud-copy.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';

const ROUTE = 'POST /media/upload';

export function plainCopyRoutes(store: LocalStore): RouteTable {
  const usual = uploadRoutes(store)[ROUTE]!;
  return {
    async [ROUTE](call, rest) {
      const { key, content } = call.json();
      const rel = store.relOf(key);
      const isCopied = call.header('x-lx-client') === COPY_CLIENT && !isHtmlName(rel);
      if (!isCopied || typeof content !== 'string') return usual(call, rest);
      await store.write(rel, Buffer.from(content, 'base64'));
      return json(200, { success: true, key: store.keyOf(rel), url: mediaRawUrl(store.keyOf(rel)) });
    },
  };
}
