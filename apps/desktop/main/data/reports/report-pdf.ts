// Prints a report. What people have written into a form is in it: its page runs no script, and reaches nothing.
import type { DesktopHost } from '../../../platform/host.ts';
import { inTime } from '../../local-api/in-time.ts';

const MARGIN = 12;
const PRINTING_TAKES_MS = 120_000;

/** Fails with `NoWindow` on a computer without a browser, and when it takes too long. */
export async function reportPdf(
  openHiddenPage: DesktopHost['openHiddenPage'],
  html: string,
): Promise<Uint8Array> {
  const page = await openHiddenPage({ width: 794, height: 1123, scripts: false, answer: async () => null });
  try {
    await page.load({ html });
    const printed = page.toPdf({
      background: true,
      pageSizeFromStyles: true,
      margins: { top: MARGIN, right: MARGIN, bottom: MARGIN, left: MARGIN },
    });
    return await inTime(PRINTING_TAKES_MS, printed);
  } finally {
    await page.close();
  }
}
