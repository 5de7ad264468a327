// Makes photos of what Blender has traced: as a phone does, it balances light and dark, and packs the picture small.
import { readFileSync } from 'node:fs';
import type { Browser } from 'playwright-core';

export interface Print {
  width: number;
  /** In bytes. */
  most: number;
  /** A real camera has noise; a small picture shows none. */
  grain?: number;
  type?: 'image/webp' | 'image/jpeg';
}

/** Of a PNG file. */
export async function develop(browser: Browser, file: string, print: Print): Promise<Buffer> {
  const page = await browser.newPage();
  try {
    const address = `data:image/png;base64,${readFileSync(file).toString('base64')}`;
    return Buffer.from(await page.evaluate(paint, { ...print, address }), 'base64');
  } finally {
    await page.close();
  }
}

/** Runs in the page: it may use nothing from outside. */
async function paint(order: Print & { address: string }): Promise<string> {
  const { address, width, most, grain = 0, type = 'image/webp' } = order;
  const picture = await createImageBitmap(await (await fetch(address)).blob());
  const height = Math.round((picture.height * width) / picture.width);
  const canvas = new OffscreenCanvas(width, height);
  const pen = canvas.getContext('2d')!;
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, width, height);
  const pixels = pen.getImageData(0, 0, width, height);
  const { data } = pixels;

  const counts = new Uint32Array(256);
  for (let at = 0; at < data.length; at += 4) {
    counts[Math.round(data[at]! * 0.3 + data[at + 1]! * 0.59 + data[at + 2]! * 0.11)]!++;
  }
  const levelBelow = (share: number): number => {
    let seen = 0;
    const wanted = (share * data.length) / 4;
    return counts.findIndex((count) => (seen += count) >= wanted);
  };
  const dark = Math.min(30, levelBelow(0.004) * 0.85);
  const light = Math.max(165, levelBelow(0.992));
  let seed = 7;
  const chance = (): number => {
    seed = (Math.imul(seed, 1_664_525) + 1_013_904_223) >>> 0;
    return seed / 2 ** 32 - 0.5;
  };
  for (let at = 0; at < data.length; at += 4) {
    const noise = grain * (chance() + chance() + chance());
    for (let part = at; part < at + 3; part++) {
      const level = Math.min(1, Math.max(0, ((data[part]! - dark) / (light - dark)) * 0.965));
      // A little more contrast in the middle.
      const curved = level * 0.72 + level * level * (3 - 2 * level) * 0.28;
      data[part] = curved * 255 + noise;
    }
  }
  pen.putImageData(pixels, 0, 0);

  for (let quality = 0.86; ; quality -= 0.06) {
    const blob = await canvas.convertToBlob({ type, quality });
    if (blob.size <= most || quality < 0.3) return new Uint8Array(await blob.arrayBuffer()).toBase64();
  }
}
