// The photos behind an address: what the service hands out is opened here, with the key that it never sees.
import { fromBase64Url } from '#shared/crypto/base64.ts';
import { cleanLinkName } from '#shared/crypto/link/link-file.ts';
import { isLinkId, LINK_KEY_BYTES, linkFileKey, pickOriginalIndex } from '#shared/crypto/link/link-key.ts';
import { openPickCard, type PickCard, type PickNote, sealPickNote } from '#shared/crypto/link/pick-card.ts';
import { createFrameReader } from '#shared/crypto/stream/frame-reader.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import type { VisitedLink, VisitedRequest } from '#shared/teammate/records/photo-links.ts';

export interface OpenedLink extends Omit<VisitedLink, 'card'> {
  card: PickCard;
}

export interface OpenedPhoto {
  /** Without marks that would turn its ending round. */
  name: string;
  /** "image" and "video" may be drawn. All else is only saved: opened here, it would run as a page of this host. */
  shows: 'image' | 'video' | null;
  blob: Blob;
}

const API = '/api/v1';
const DRAWN = /^(?:image\/(?:jpeg|png|gif|webp|avif|bmp)|video\/(?:mp4|webm|ogg|quicktime))$/;
const PIECE = 2 ** 20;

export type LinkVisit = NonNullable<ReturnType<typeof linkVisit>>;

/** Null when the address lacks a part. */
export function linkVisit({ pathname, hash }: Pick<Location, 'pathname' | 'hash'>) {
  const link = pathname.replace(/^\/l\//, '');
  const key = fromBase64Url(hash.slice(1));
  if (!isLinkId(link) || key?.length !== LINK_KEY_BYTES) return null;
  const place = `/teammate/links/${link}`;

  return {
    id: link,

    async open(): Promise<OpenedLink> {
      const { card, ...about } = await ask('POST /teammate/links/:link/visits', { link });
      const opened = openPickCard(key, card);
      if (!opened) throw Object.assign(new Error('another key'), { status: 400 });
      return { ...about, card: opened };
    },

    preview: (photo: number) => opened(`${place}/files/${photo}`, linkFileKey(key, photo)),

    async request(items: number[], note: PickNote): Promise<string> {
      const sealed = Object.keys(note).length > 0 ? sealPickNote(key, note) : null;
      const body = { items, note: sealed };
      return (await ask('POST /teammate/links/:link/pick/requests', { link }, { body })).id;
    },

    state: (request: string): Promise<VisitedRequest> =>
      ask('GET /teammate/links/:link/pick/requests/:request', { link, request }),

    original: (request: string, photo: number) =>
      opened(
        `${place}/pick/requests/${request}/originals/${photo}`,
        linkFileKey(key, pickOriginalIndex(photo)),
      ),
  };
}

/** Whoever comes needs no account, and isn't known by one. */
const ask = teammateAsker(async (method, path, body) => {
  const answer = await reached(path, {
    method,
    ...(body !== undefined && { body: JSON.stringify(body), headers: { 'Content-Type': 'application/json' } }),
  });
  return answer.json();
});

async function reached(path: string, options: RequestInit = {}): Promise<Response> {
  const answer = await fetch(API + path, { ...options, credentials: 'omit' });
  if (!answer.ok) throw Object.assign(new Error(`answered ${answer.status}`), { status: answer.status });
  return answer;
}

/** In pieces, so that the page doesn't stop for a film. Nothing is handed out before all of it is proven. */
async function opened(path: string, key: Uint8Array): Promise<OpenedPhoto> {
  const sealed = new Uint8Array(await (await reached(path)).arrayBuffer());
  const reader = createFrameReader(key);
  const parts: BlobPart[] = [];
  for (let at = 0; at < sealed.length; at += PIECE) {
    for (const { data } of reader.push(sealed.subarray(at, at + PIECE))) parts.push(new Uint8Array(data));
    await new Promise((resolve) => setTimeout(resolve));
  }
  const { header } = reader.done();
  const { name, type } = header.f === 2 ? header : { name: 'file', type: '' };
  const shows = DRAWN.test(type) ? (type.startsWith('image/') ? 'image' : 'video') : null;
  return {
    name: cleanLinkName(name),
    shows,
    blob: new Blob(parts, { type: shows ? type : 'application/octet-stream' }),
  };
}
