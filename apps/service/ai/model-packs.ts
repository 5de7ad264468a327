// Hands out the sample models that lie in the service's own folder, in pieces whose addresses are for one person and run out.
import { createHmac, randomBytes } from 'node:crypto';
import { open, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Area, everybody, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';

const LINK_MS = 10 * 60_000;

/**
 * Both routes share the map of links, which lives in memory. Whoever is signed in gets a ticket
 * and a key; the second route asks for no sign-in, only for a ticket that still runs.
 */
export function modelPacksArea({ options }: World): Area {
  const { packPace = () => wait(300) } = options;
  const fileOf = (id: string) => join(options.folder, 'packs', `${id}.tar`);
  const links = new Map<string, { id: string; key: Buffer; until: number }>();
  return {
    routes: {
      'POST /device-ai/models/:id/links': signedIn(async ({ request, param, json }) => {
        const id = param('id');
        // No slash and no leading dot may stand in an id, so `..` and `a/b` fail before a path is
        // made of them. A failing `stat` counts as not there.
        const isThere = /^[\w-][\w.-]*$/.test(id) && (await stat(fileOf(id)).catch(() => null));
        if (!isThere) return refusal(404, 'Not Found');
        const { ranges } = await json();
        const key = randomBytes(32);
        const ticket = randomBytes(18).toString('base64url');
        for (const [known, { until }] of links) if (until < Date.now()) links.delete(known);
        links.set(ticket, { id, key, until: Date.now() + LINK_MS });
        const url = new URL(`/api/v1/device-ai/pieces/${ticket}`, request.url).href;
        return {
          key: key.toString('base64'),
          links: (Array.isArray(ranges) ? ranges : []).map(({ start, end }) => ({ start, end, url })),
        };
      }),
      'GET /device-ai/pieces/:ticket': everybody(async ({ request, param }) => {
        const link = links.get(param('ticket'));
        // Both ends must be given: `bytes=0-99` matches, `bytes=0-` doesn't and ends in the 404
        // below.
        const [, start, end] = /^bytes=(\d+)-(\d+)$/.exec(request.headers.get('Range') ?? '') ?? [];
        if (!link || link.until < Date.now() || !end) return refusal(404, 'Not Found');
        await packPace();
        // The end of a range is included, so 0 to 99 makes 100 bytes. A reversed range makes none,
        // and no piece exceeds 2 ** 25 bytes.
        const piece = Buffer.alloc(Math.min(2 ** 25, Math.max(0, Number(end) - Number(start) + 1)));
        const file = await open(fileOf(link.id));
        const { bytesRead } = await file
          .read(piece, 0, piece.length, Number(start))
          .finally(() => file.close());
        // Near the end of the file fewer bytes are read than asked for. The unused rest is cut off
        // before signing, since the signature covers just what is sent.
        const bytes = piece.subarray(0, bytesRead);
        const signed = createHmac('sha256', link.key).update(bytes).digest('hex');
        return new Response(bytes, { status: 206, headers: { 'X-LX-Piece': signed } });
      }),
    },
  };
}
