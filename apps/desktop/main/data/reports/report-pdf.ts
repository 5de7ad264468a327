// Prints a report. What people have written into a form is in it: its page runs no script, and reaches nothing.
import type { DesktopHost } from '../../../platform/host.ts';

const MARGIN = 12;

/** Fails with `NoWindow` on a computer without a browser. */
export async function reportPdf(
  openHiddenPage: DesktopHost['openHiddenPage'],
  html: string,
): Promise<Uint8Array> {
  const page = await openHiddenPage({ width: 794, height: 1123, scripts: false, answer: async () => null });
  try {
    await page.load({ html });
    return await page.toPdf({
      background: true,
      pageSizeFromStyles: true,
      margins: { top: MARGIN, right: MARGIN, bottom: MARGIN, left: MARGIN },
    });
  } finally {
    await page.close();
  }
}
