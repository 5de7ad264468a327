// What a link to the teammate shows in other people's chats.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { BRAND } from '../../apps/desktop/app/teammate/brand-mark.ts';
import { typefaces } from './print-papers.ts';

/**
 * Composes a 1200 by 630 picture, words on the left and tilted photos on the right, and returns it
 * as JPEG bytes. The photos named here must already lie in the media folder as .webp files; they
 * are inlined like the fonts, so the page fetches nothing. Their order counts, as the nth-of-type
 * rules give each one its place, angle and size.
 */
const SHOWN = ['m-trip-05', 'everyday-01', 'everyday-19'];

export async function sharePicture(browser: Browser, media: string): Promise<Buffer> {
  const page = await browser.newPage({ viewport: { width: 1200, height: 630 } });
  try {
    const photos = SHOWN.map(
      (name) =>
        `<img src="data:image/webp;base64,${readFileSync(join(media, `${name}.webp`)).toString('base64')}">`,
    );
    await page.setContent(`<!doctype html><meta charset="utf-8"><style>${typefaces()}
      body{margin:0;height:630px;overflow:hidden;background:${BRAND.paper};color:${BRAND.ink};font:500 38px/1.4 Inter}
      main{position:absolute;left:84px;top:150px;width:500px}svg{width:96px}h1{font-size:92px;line-height:1.1;margin:22px 0 18px;letter-spacing:-3px}
      img{position:absolute;height:330px;border:10px solid #fff;border-radius:6px;box-shadow:0 14px 40px #0003}
      img:nth-of-type(1){left:640px;top:36px;transform:rotate(-4deg)}img:nth-of-type(2){left:880px;top:220px;transform:rotate(6deg)}img:nth-of-type(3){left:600px;top:330px;height:250px;transform:rotate(2deg)}
      </style><main><svg viewBox="${BRAND.view}" fill="${BRAND.ink}"><path d="${BRAND.mine}"/><path d="${BRAND.theirs}"/></svg>
      <h1>Tiravel</h1>Ask for a file.<br>Whoever has it sends it.</main>${photos.join('')}`);
    // decode() rejects for a picture that cannot be decoded, so a broken photo ends the run
    // instead of leaving an empty frame.
    await page.evaluate(() =>
      Promise.all([document.fonts.ready, ...[...document.images].map((image) => image.decode())]),
    );
    // The await matters: without it the finally block would start closing the page while the
    // screenshot is still being taken.
    return await page.screenshot({ type: 'jpeg', quality: 84 });
  } finally {
    await page.close();
  }
}
