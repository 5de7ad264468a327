// Draws pages out of sight: as they look when they open, without their scripts and without a network.
import type { DesktopHost } from '../../platform/host.ts';
import { servedLocalHtml } from '../served-pages/served-html.ts';
import type { DrawThumbnail } from './routes/thumbnails.ts';

const PAGE = { width: 1024, height: 768 };
const PICTURE_WIDTH = 480;

export function thumbnailDrawer(host: Pick<DesktopHost, 'openHiddenPage'>): DrawThumbnail {
  return async ({ html, url, answer }) => {
    const page = await host.openHiddenPage({ ...PAGE, scripts: false, reducedMotion: true, answer });
    try {
      await page.load({ html: servedLocalHtml(html, 'capture'), url });
      return await page.picture({ type: 'jpeg', width: PICTURE_WIDTH });
    } finally {
      await page.close();
    }
  };
}
