// The pictures, films and sounds that a page can be given: what lies in its workspace, and samples in place of the web's.
import { readFile } from 'node:fs/promises';
import { leafOf } from '#shared/files/drive-path.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { GalleryMedia, GalleryRoutes, MediaItem } from '#shared/service/media-gallery.ts';
import { mediaTypeOf } from '../../desktop/main/local-api/media-types.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import { melody, SAMPLE_FILM } from '../ai/media-elements.ts';
import { isDrawn } from '../pictures/drawn-pictures.ts';
import {
  type Area,
  everybody,
  type PersonsCall,
  type Routes,
  type RoutesFor,
  signedIn,
  type World,
} from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { samplePicture, sampleResults, sampleTerms } from './sample-media.ts';

export function mediaArea({ workspaces }: World): Area {
  // An unknown slug and a workspace in which the person has no role both give undefined, and so
  // the same 404: nobody learns from the answer that a workspace exists.
  const workspaceOf = ({ person }: PersonsCall, slug: unknown): Workspace | undefined =>
    workspaces.find((one) => one.slug === slug && one.roles[person.id]);
  const notThere = () => refusal(404, 'Not Found');
  // Asks only whether the role is VIEWER, so somebody without a role would pass. Call it with a
  // workspace that `workspaceOf` has found, where a role is certain.
  const mayWrite = (call: PersonsCall, { roles }: Workspace) => roles[call.person.id] !== 'VIEWER';

  return {
    routes: {
      'GET /media/uploaded': signedIn(async (call) => {
        const workspace = workspaceOf(call, call.query.get('wsSlug'));
        if (!workspace) return notThere();
        const { store } = workspace;
        const type = (call.query.get('mediaType') ?? 'image') as GalleryMedia;
        const files = (await itemsBelow(store, ''))
          .filter(({ rel, isFolder }) => !isFolder && mediaTypeOf(rel).startsWith(`${type}/`))
          .sort((a, b) => b.changedAt - a.changedAt);
        // The id is the path in base64url, because a path with slashes wouldn't fit into the one
        // segment `:media`: "a/b.png" becomes "YS9iLnBuZw". The DELETE route decodes it again, so
        // both must change together.
        const media = files.map(({ rel }): MediaItem => {
          const url = mediaRawUrl(store.keyOf(rel));
          return {
            type,
            url,
            title: leafOf(rel),
            origin: 'workspace',
            ...(type === 'image' && { thumbnailUrl: url }),
            ...(isDrawn(workspace, rel) && { source: 'generated' }),
            id: Buffer.from(rel).toString('base64url'),
            canDelete: mayWrite(call, workspace),
          };
        });
        return { media };
      }),
      'DELETE /media/uploaded/:media': signedIn(async (call) => {
        const workspace = workspaceOf(call, call.query.get('wsSlug'));
        if (!workspace) return notThere();
        if (!mayWrite(call, workspace)) return refusal(403, 'You can only read here');
        const { store } = workspace;
        // Decoding doesn't throw on a malformed id, it gives some other text. The checks below
        // have to catch that.
        const named = Buffer.from(call.param('media'), 'base64url').toString();
        const rel = store.relOf(`${workspace.slug}/${named}`);
        // This route removes media and nothing else: another kind of file is answered as if it
        // weren't there, before the store is asked.
        if (!/^(?:image|video|audio)\//.test(mediaTypeOf(rel)) || !(await store.stat(rel))) return notThere();
        await store.trash(rel);
        return { success: true };
      }),
      'POST /media/search': signedIn(async (call) => {
        const { query, mediaType } = await call.json();
        // The addresses of the samples are built on the origin of this request, so they lead back
        // to the samples route below.
        return sampleResults(new URL(call.request.url).origin, String(query ?? ''), mediaType as GalleryMedia);
      }),
      'POST /media/suggest-terms': signedIn(async (call) => {
        const { elementText, pageText } = await call.json();
        return sampleTerms(String(elementText ?? ''), String(pageText ?? ''));
      }),
      'GET /media/samples/:kind/:at': everybody(async (call) => {
        const answer = (body: string | Uint8Array<ArrayBuffer>, type: string) =>
          new Response(body, { headers: { 'Content-Type': type } });
        const kind = call.param('kind');
        if (kind === 'audio') return answer(new Uint8Array(melody()), 'audio/wav');
        if (kind === 'video') return answer(new Uint8Array(await readFile(SAMPLE_FILM)), 'video/mp4');
        // Any kind but audio and video ends here. A place that isn't a number counts as 0, as NaN
        // would spoil the colours and the position of the circle.
        return answer(
          samplePicture(call.query.get('of') ?? '', Number(call.param('at')) || 0),
          'image/svg+xml',
        );
      }),
    } satisfies RoutesFor<GalleryRoutes> & Routes,
  };
}
