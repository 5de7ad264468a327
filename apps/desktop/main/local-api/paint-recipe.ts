// Draws a picture's adjustments out of sight, in a page that gets nothing but the picture and the script that draws.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PAINTER_SCRIPT, type PaintPicture } from '#shared/service/image-routes.ts';
import { type DesktopHost, NoWindow } from '../../platform/host.ts';
import { LocalHttpError } from './answers.ts';
import type { PaintRecipe } from './routes/pictures.ts';

export function recipePainter(host: Pick<DesktopHost, 'openHiddenPage'>, staticRoot: string): PaintRecipe {
  return async (bytes, type, recipe) => {
    const script = await readFile(join(staticRoot, PAINTER_SCRIPT));
    // Whatever the page asks for besides the script is answered with the picture, so '/picture'
    // below is a name that nothing has to match.
    const answer = async (url: string) => new Response(url.endsWith(PAINTER_SCRIPT) ? script : bytes);
    // Having no window becomes a 400 with a text for the user; other errors pass through
    // unchanged.
    const page = await host.openHiddenPage({ width: 100, height: 100, answer }).catch((error) => {
      throw error instanceof NoWindow ? new LocalHttpError(400, REFUSALS.noBrowser) : error;
    });
    try {
      // Has to come before the run, as this script is what puts `paintPicture` on the page's
      // `globalThis`.
      await page.load({ html: `<script src="/${PAINTER_SCRIPT}" charset="utf-8"></script>` });
      const painted = await page.run(
        (job) => (globalThis as unknown as { paintPicture: PaintPicture }).paintPicture(job),
        { address: '/picture', type, recipe },
      );
      // `refused` must be a key of REFUSALS. Thrown inside the `try`, so the page is closed after
      // a refusal as well as after a painted picture.
      if ('refused' in painted) throw new LocalHttpError(400, REFUSALS[painted.refused]);
      return Buffer.from(painted.base64, 'base64');
    } finally {
      await page.close();
    }
  };
}

const REFUSALS = {
  noBrowser: 'Saving a picture needs Chrome, Edge or Chromium on this computer.',
  unreadable: "This picture can't be read.",
  tooLarge: 'The picture would be too large. Choose a smaller size.',
};
