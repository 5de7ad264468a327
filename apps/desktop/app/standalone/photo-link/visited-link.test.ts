/*
 * Seals a small file, hands it out through a stubbed fetch and checks what a visit's preview makes
 * of its name and type.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { toBase64Url } from '#shared/crypto/base64.ts';
import { linkFileKey, newLinkKey } from '#shared/crypto/link/link-key.ts';
import { sealFrames } from '#shared/crypto/stream/frame-writer.ts';
import { linkVisit } from './visited-link.ts';

afterEach(() => vi.unstubAllGlobals());

test('a photo’s name hides nothing from the visitor', async () => {
  const key = newLinkKey();
  // U+202E turns round what follows it, so this name would be seen as beachexe.jpg.
  const header = { kind: 'file', name: 'beach\u202egpj.exe', type: 'image/jpeg' } as const;
  const sealed = sealFrames(linkFileKey(key, 0), header, new Uint8Array(9));
  vi.stubGlobal('fetch', async () => new Response(sealed));
  const visit = linkVisit({ pathname: `/l/${ID}`, hash: `#${toBase64Url(key)}` });
  expect(await visit!.preview(0)).toMatchObject({ name: 'beachgpj.exe', shows: 'image' });
});

const ID = 'a'.repeat(22);
