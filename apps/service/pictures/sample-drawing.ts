// Stands in for whatever draws pictures at the service: a quiet landscape in colours that the words choose.
import type { HiddenPages } from '../../desktop/platform/windows/hidden-pages.ts';

export const DRAWN = { width: 1280, height: 720 };

export async function drawSample(pages: HiddenPages, words: string): Promise<Buffer> {
  const page = await pages.open({ width: 100, height: 100 });
  try {
    await page.load({ html: '' });
    // The same words give the same hue, from 0 to 359. "a" (97) gives 7 * 31 + 97 = 314, and "ab"
    // goes on with 314 * 31 + 98 = 9832, which leaves 112.
    const hue = [...words].reduce((sum, letter) => (sum * 31 + letter.codePointAt(0)!) % 360, 7);
    return Buffer.from(await page.run(drawLandscape, { ...DRAWN, hue }), 'base64');
  } finally {
    await page.close();
  }
}

/** Runs in the page. */
async function drawLandscape({
  width,
  height,
  hue,
}: Record<'width' | 'height' | 'hue', number>): Promise<string> {
  // biome-ignore lint/suspicious/noExplicitAny: the service's own code knows no document
  const canvas = Object.assign((globalThis as any).document.createElement('canvas'), { width, height });
  const pen = canvas.getContext('2d');
  const sky = pen.createLinearGradient(0, 0, 0, height);
  sky.addColorStop(0, `hsl(${hue} 55% 78%)`);
  sky.addColorStop(1, `hsl(${(hue + 40) % 360} 70% 92%)`);
  pen.fillStyle = sky;
  pen.fillRect(0, 0, width, height);
  pen.fillStyle = `hsl(${(hue + 50) % 360} 85% 96%)`;
  pen.beginPath();
  // The angle is in radians: 7 is more than a full turn of about 6.28, so the circle closes.
  pen.arc(width * 0.72, height * 0.34, height * 0.11, 0, 7);
  pen.fill();
  for (let ridge = 0; ridge < 4; ridge++) {
    // From back to front, as each ridge covers the one before: the lightness falls from 62% over
    // 50% and 38% to 26%, while the base line sinks from 0.5 to 0.86 of the height.
    pen.fillStyle = `hsl(${hue} ${34 + ridge * 4}% ${62 - ridge * 12}%)`;
    pen.beginPath();
    pen.moveTo(0, height);
    for (let x = 0; x <= width; x += 8) {
      const swell = Math.sin(x / (150 - ridge * 18) + ridge * 2 + hue) * (46 - ridge * 6);
      pen.lineTo(x, height * (0.5 + ridge * 0.12) + swell);
    }
    pen.lineTo(width, height);
    pen.fill();
  }
  return canvas.toDataURL('image/png').split(',')[1];
}
