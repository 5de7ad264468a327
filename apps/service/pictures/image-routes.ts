// The image service. Adjustments are really drawn, by the desktop's own route. No AI draws here: a described change
// comes back as the same picture in other colours, in the marked spot or all over, so that the screens can be played.
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { leafOf } from '#shared/files/drive-path.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { type DrawRoutes, editableTypeOf, IMAGE_ROUTES } from '#shared/service/image-routes.ts';
import { errorAnswer, json } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { recipePainter } from '../../desktop/main/local-api/paint-recipe.ts';
import { pictureRoutes, writeBeside } from '../../desktop/main/local-api/routes/pictures.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { runsOf } from '../ai/generation-runs.ts';
import { type Area, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { noteDrawn } from './drawn-pictures.ts';
import { drawSample } from './sample-drawing.ts';

export function picturesArea(world: World): Area {
  const { hiddenPages: pages, workspaces } = world;
  const { built } = world.options;
  const runs = runsOf(world);
  const paint = recipePainter({ openHiddenPage: (options) => pages.open(options) }, join(built, 'static'));

  // Makes one route out of a CSS filter and the fields that a call must bring. With "mask" among
  // them only the marked spot changes, without it the whole picture. The instruction is only
  // checked for being there: its words have no influence on the result.
  const recoloured =
    (store: LocalStore, filter: string, needs: readonly ('instruction' | 'mask')[]): RouteTable[string] =>
    async (call) => {
      const sent = call.json();
      if (needs.includes('mask') && !sent.mask)
        return errorAnswer(400, 'No spot is marked.', { problem: 'empty' });
      if (needs.includes('instruction') && !sent.instruction)
        return errorAnswer(400, 'Say what should change.');
      const rel = store.relOf(sent.key);
      const type = editableTypeOf(rel);
      if (!type) return errorAnswer(400, 'Only PNG, JPEG and WebP pictures can be changed.');
      // Taken before the first await and called only when the drawing is done, so that the result
      // goes beside the picture's place at that time, even if a folder was renamed in between.
      const placeNow = store.following(rel);
      const picture = await store.readBytes(rel);
      const mask = needs.includes('mask') ? Buffer.from(String(sent.mask), 'base64') : null;
      // The page's requests are answered from memory: an address that ends in "/mask" gets the
      // mask, any other the picture. These are the two that drawFiltered fetches.
      const answer = async (url: string) => new Response(url.endsWith('/mask') ? mask : picture);
      const page = await pages.open({ width: 100, height: 100, answer });
      try {
        await page.load({ html: '' });
        // The function runs inside the page, where nothing of this module exists, so all that it
        // needs has to go in with its argument.
        const drawn = await page.run(drawFiltered, { filter, isMasked: mask !== null, type });
        return json(200, { key: await writeBeside(store, placeNow(), Buffer.from(drawn, 'base64')) });
      } finally {
        await page.close();
      }
    };

  return {
    routes: {
      'POST /images/draw': signedIn(async (call) => {
        const { folderPath, brief, name, originalPrompt, createSessionId } = await call.json();
        // The first part of the path is the workspace's slug: "harbour/Fair" belongs to "harbour".
        // An unknown workspace, a person without a role and a viewer all get the same refusal
        // below.
        const workspace = workspaces.find(({ slug }) => slug === String(folderPath).split('/')[0]);
        const role = workspace?.roles[call.person.id];
        if (!workspace || !role || role === 'VIEWER') return refusal(403, 'You can only read here');
        const words = String(brief ?? '').trim();
        if (!words) return refusal(400, 'Say what should be drawn.');
        if (/\breal person\b/i.test(words)) return refusal(400, 'This is a real named thing.');
        const { store } = workspace;
        const folder = store.relOf(folderPath);
        const media = folder ? `${folder}/media` : 'media';
        const mediaNow = store.following(media);
        // Letters, marks, digits and hyphens, 40 at most: neither a dot nor a slash can get into
        // the file's name. Any other name is replaced by "cover-" and the time in base 36.
        const isName = typeof name === 'string' && /^[\p{L}\p{M}\p{N}-]{1,40}$/u.test(name);
        const wanted = `${isName ? name : `cover-${Date.now().toString(36)}`}.png`;
        // Made for each drawing, but entered in the list only if an original prompt came with the
        // call.
        const run: GenRun = {
          id: randomUUID(),
          kind: 'CREATE',
          outputType: 'images',
          state: 'generating',
          title: words,
          folderPath: store.keyOf(media),
          startedAt: new Date().toISOString(),
          progress: { done: 0, total: 1 },
        };
        // Those that a page asks for are shown there.
        if (typeof originalPrompt === 'string') {
          Object.assign(run, { title: originalPrompt, originalPrompt, createSessionId });
          runs.add(run, call.person.id);
        }
        try {
          const picture = await drawSample(pages, words);
          // The state may have changed during the drawing. It is looked at before the file is
          // created, so a stopped picture leaves none behind.
          if (run.state === 'cancelled') return refusal(409, 'This picture was stopped.');
          // Its folder may have another name by now.
          const place = { ensureUnique: true, content: picture };
          // The answer and the note below use the path that comes back from here, not the wanted
          // name.
          const { rel } = await store.createFile(mediaNow(), wanted, place);
          noteDrawn(workspace, rel);
          const drawn = { openPath: store.keyOf(rel), filePath: store.keyOf(rel) };
          Object.assign(run, { state: 'done', progress: { done: 1, total: 1 }, ...drawn });
          // Relative to the folder that was asked for, so it holds after a renaming too:
          // "Market/media/harbour.png" gives "media/harbour.png".
          return { url: `media/${leafOf(rel)}` };
        } catch (error) {
          run.state = 'error';
          throw error;
        } finally {
          // Reached by done, stopped and failed runs alike, each with its last state already set.
          runs.keepEnd(run);
        }
      }),
    } satisfies RoutesFor<DrawRoutes>,
    workspaceRoutes: ({ store }) => ({
      ...pictureRoutes(store, paint),
      [`POST ${IMAGE_ROUTES.spot}`]: recoloured(store, 'hue-rotate(150deg) saturate(1.4)', [
        'mask',
        'instruction',
      ]),
      [`POST ${IMAGE_ROUTES.refine}`]: recoloured(store, 'sepia(0.45) saturate(1.5)', ['instruction']),
      [`POST ${IMAGE_ROUTES.redraw}`]: recoloured(store, 'hue-rotate(40deg) contrast(1.1)', []),
    }),
  };
}

/** Runs in the page: the filtered picture lies over the plain one, wherever the mask is transparent. In base64. */
async function drawFiltered({
  filter,
  isMasked,
  type,
}: {
  filter: string;
  isMasked: boolean;
  type: string;
}): Promise<string> {
  // biome-ignore lint/suspicious/noExplicitAny: the service's own code knows no document
  const page = globalThis as any;
  const read = async (address: string) => page.createImageBitmap(await (await fetch(address)).blob());
  const picture = await read('/picture');
  const canvas = Object.assign(page.document.createElement('canvas'), {
    width: picture.width,
    height: picture.height,
  });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  context.filter = filter;
  context.drawImage(picture, 0, 0);
  if (isMasked) {
    // Takes the filtered picture away where the mask is opaque; "destination-over" then puts the
    // plain one beneath, where it shows through the holes. The filter has to be off first, or mask
    // and plain picture would be recoloured as well. The mask is drawn at its own size from the
    // top left corner, so it must measure the same as the picture.
    Object.assign(context, { filter: 'none', globalCompositeOperation: 'destination-out' });
    context.drawImage(await read('/mask'), 0, 0);
    context.globalCompositeOperation = 'destination-over';
    context.drawImage(picture, 0, 0);
  }
  // A data URL is "data:image/png;base64," and then the content; only what follows the comma is
  // returned.
  return canvas.toDataURL(type).split(',')[1];
}
