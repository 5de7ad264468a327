// The image service. Adjustments are really drawn, by the desktop's own route. No AI draws here: a described change
// comes back as the same picture in other colours, in the marked spot or all over, so that the screens can be played.
import { join } from 'node:path';
import { IMAGE_ROUTES } from '#shared/service/image-routes.ts';
import { errorAnswer, json } from '../../desktop/main/local-api/answers.ts';
import type { RouteTable } from '../../desktop/main/local-api/api-call.ts';
import { recipePainter } from '../../desktop/main/local-api/paint-recipe.ts';
import { pictureRoutes, writeBeside } from '../../desktop/main/local-api/routes/pictures.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { findBrowser } from '../../desktop/platform/find-browser.ts';
import type { HiddenPage } from '../../desktop/platform/host.ts';
import { HiddenPages } from '../../desktop/platform/windows/hidden-pages.ts';

export interface ImageService {
  routesOf(store: LocalStore): RouteTable;
  /** Ends the browser that draws, if one was started. */
  end(): Promise<void>;
}

/** `folder` is the service's own; `built` holds the built app. */
export function imageService(folder: string, built: string): ImageService {
  const pages = new HiddenPages({
    program: findBrowser(),
    profile: join(folder, 'drawing'),
    windowBrowser: () => null,
  });
  const paint = recipePainter({ openHiddenPage: (options) => pages.open(options) }, join(built, 'static'));

  const recoloured =
    (store: LocalStore, filter: string, needs: readonly ('instruction' | 'mask')[]): RouteTable[string] =>
    async (call) => {
      const sent = call.json();
      if (needs.includes('mask') && !sent.mask)
        return errorAnswer(400, 'No spot is marked.', { problem: 'empty' });
      if (needs.includes('instruction') && !sent.instruction)
        return errorAnswer(400, 'Say what should change.');
      const rel = store.relOf(sent.key);
      const picture = await store.readBytes(rel);
      const mask = needs.includes('mask') ? Buffer.from(String(sent.mask), 'base64') : null;
      const answer = async (url: string) => new Response(url.endsWith('/mask') ? mask : picture);
      const page = await pages.open({ width: 100, height: 100, answer });
      const drawn = await drawFiltered(page, filter, mask !== null).finally(() => page.close());
      return json(200, { key: await writeBeside(store, rel.replace(/\.\w+$/, '.png'), drawn) });
    };

  return {
    routesOf: (store) => ({
      ...pictureRoutes(store, paint),
      [`POST ${IMAGE_ROUTES.spot}`]: recoloured(store, 'hue-rotate(150deg) saturate(1.4)', [
        'mask',
        'instruction',
      ]),
      [`POST ${IMAGE_ROUTES.refine}`]: recoloured(store, 'sepia(0.45) saturate(1.5)', ['instruction']),
      [`POST ${IMAGE_ROUTES.redraw}`]: recoloured(store, 'hue-rotate(40deg) contrast(1.1)', []),
    }),
    end: () => pages.end(),
  };
}

/** The picture as it was lies over the filtered one wherever the mask is not transparent. */
async function drawFiltered(page: HiddenPage, filter: string, isMasked: boolean): Promise<Uint8Array> {
  const rest = '<img src="/picture" style="position: absolute; inset: 0; mask: url(/mask) 0 0 / 100% 100%">';
  await page.load({
    html: `<body style="margin: 0"><img src="/picture" style="filter: ${filter}">${isMasked ? rest : ''}`,
  });
  return page.picture({ selector: 'img' });
}
