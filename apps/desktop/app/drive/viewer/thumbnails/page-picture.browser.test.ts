/*
 * Loads small HTML pages into the offscreen frame, turns them into pictures and judges each by a
 * single pixel, so the results rest on what the browser really draws. Most cases put a red box or
 * ground where that pixel lies, and red means the thing under test reached the picture. The rest
 * measure how much of a long page is copied, how a picture is shrunk and its ink counted, and
 * where the focus ends up. Frames stay attached until their test finishes, which the focus tests
 * need.
 */
import { expect, onTestFinished, test } from 'vitest';
import { addOffscreenFrame } from './offscreen-frame.ts';
import { pagePicture } from './page-picture.ts';
import { downscaleToJpeg, inkFraction } from './picture-ink.ts';

async function pictureOf(html: string, askFor?: (file: URL) => URL | null): Promise<string> {
  const frame = addOffscreenFrame(true);
  onTestFinished(() => frame.remove());
  // `onload` is assigned before `srcdoc`, so the load can't be missed.
  await new Promise((onload) =>
    Object.assign(frame, { onload, srcdoc: `<!doctype html><body style="margin:0">${html}` }),
  );
  return pagePicture(frame.contentDocument!, askFor);
}

/** The colour 150 px from the top and the left. */
async function colourIn(src: string): Promise<string> {
  const picture = Object.assign(new Image(), { src });
  await picture.decode();
  const context = document.createElement('canvas').getContext('2d')!;
  // The shift brings the pixel at 150, 150 to the canvas's only pixel.
  context.drawImage(picture, -150, -150);
  return context.getImageData(0, 0, 1, 1).data.join(' ');
}

const BOX = 'width:200px;height:200px';
/**
 * A blob address carries this window's origin, without which `withFilesInside` would not fetch it.
 */
const RED_PICTURE = URL.createObjectURL(
  new Blob(
    ['<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path fill="red" d="M0 0H9V9H0"/></svg>'],
    { type: 'image/svg+xml' },
  ),
);

// Each case misses red if its one step fails. With 40px type, 4rem is 160px and just covers the
// pixel; at 16px it would be 64px and fall short. The teal outline reaches 99px inwards from each
// edge of the 200px box, so it would hide the pixel, too.
test.each([
  [
    "the root's properties and size of type",
    '<style>:root{--c:red;font-size:40px}div{width:4rem;height:4rem;background:var(--c)}</style><div></div>',
  ],
  [
    'what a script has drawn into an element, with its own styles',
    `<div id="drawn">.</div><script>document.getElementById('drawn').attachShadow({ mode: 'open' }).innerHTML =
      '<style>:host{--c:red} p{${BOX};margin:0;background:var(--c)}</style><p></p>'</script>`,
  ],
  ['the ground of a short body', '<style>body{background:red}</style><p style="margin-top:300px">.'],
  [
    'what fades in',
    `<style>@keyframes in{from{opacity:0}}</style><div style="${BOX};background:red;animation:in 99s both"></div>`,
  ],
  ['a ground picture', `<style>div{background:url(${RED_PICTURE})}</style><div style="${BOX}"></div>`],
  [
    'markup that is no XML',
    `<div @click="a" x:y="b" style="${BOX};background:red"><o:p>\x01</o:p><!-- -- --></div>`,
  ],
  [
    'what stands at the top but comes last',
    `<div style="height:5000px"></div><p>End</p><div style="position:fixed;top:0;${BOX};background:red"></div>`,
  ],
  [
    "no outline of the editor's",
    `<div style="${BOX};background:red;outline:99px solid #0d9488;outline-offset:-99px"></div>`,
  ],
])('the picture shows %s', async (_, html) => {
  expect(await colourIn(await pictureOf(html))).toBe('255 0 0 255');
});

test.each([
  ['a picture', `<img src="${RED_PICTURE}" style="${BOX}">`],
  [
    'a canvas',
    `<canvas style="${BOX}"></canvas><script>const c = document.querySelector('canvas').getContext('2d'); c.fillStyle = 'red'; c.fillRect(0, 0, 999, 999)</script>`,
  ],
])('the picture shows %s as it is now', async (_, html) => {
  // These pass through a WebP still, which may shift a colour slightly, so near red is enough.
  expect(await colourIn(await pictureOf(html))).toMatch(/^25\d \d \d 255$/);
});

// One address comes from a style sheet, the other from a `style` attribute, which are embedded on
// separate paths.
test.each([
  `<style>div{background:url(${RED_PICTURE})}</style><div style="${BOX}"></div>`,
  `<div style="${BOX};background:url(${RED_PICTURE})"></div>`,
])('a ground picture from a closed place stays out of it', async (html) => {
  expect(await colourIn(await pictureOf(html, () => null))).not.toBe('255 0 0 255');
});

test("a page's script doesn't keep the keyboard", async () => {
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  // Must come before the frame is added, because `keepKeyboardFrom` notes the holder of the focus
  // at that moment.
  field.focus();
  await pictureOf('<input id="own"><script>own.focus(); window.focus()</script>');
  await expect.poll(() => document.activeElement).toBe(field);
});

test('of a long page only the beginning is copied', async () => {
  // The source alone is 45,000 characters, so a full copy could not pass.
  expect((await pictureOf('<p>A line of a long report</p>'.repeat(1500))).length).toBeLessThan(20_000);
});

test.each([
  [2000, 1000, '400 200'],
  [300, 100, '300 100'],
])('a clear picture of %i by %i is shrunk onto white, and is blank', async (width, height, size) => {
  const small = await downscaleToJpeg(
    Object.assign(document.createElement('canvas'), { width, height }).toDataURL(),
    400,
    0.8,
  );
  const shown = await createImageBitmap(await (await fetch(small!.jpeg)).blob());
  expect([`${shown.width} ${shown.height}`, small!.ink]).toEqual([size, 0]);
  // Unreadable data gives null, which `captureAndUploadThumbnail` takes as nothing to store.
  expect(await downscaleToJpeg('data:image/png;base64,AAAA', 400, 0.8)).toBeNull();
});

test('one dark sample is ink, and a picture that cannot be read is all ink', () => {
  const pixels = new ImageData(64, 64);
  // Byte 401 is the green of pixel 100, so one of 4096 pixels differs from white.
  pixels.data.fill(255).fill(0, 401, 402);
  expect(inkFraction({ getImageData: () => pixels }, 64, 64)).toBe(1 / 4096);
  expect(inkFraction({ getImageData: () => new ImageData(0, 0) }, 64, 64)).toBe(1);
});

test('nor does it take the keyboard from a page that is being written in', async () => {
  const page = document.body.appendChild(document.createElement('iframe'));
  onTestFinished(() => page.remove());
  await new Promise((onload) => Object.assign(page, { onload, srcdoc: '<input>' }));
  page.contentDocument!.querySelector('input')!.focus();
  await expect.poll(() => document.activeElement).toBe(page);
  await pictureOf(
    '<input id="own" onfocus="document.title = 1"><script>setTimeout(() => own.focus(), 50)</script>',
  );
  const pictured = document.querySelector('iframe[aria-hidden]') as HTMLIFrameElement;
  // The title proves that the script did take the focus; without this wait the last check could
  // pass before anything had happened.
  await expect.poll(() => pictured.contentDocument!.title).toBe('1');
  await expect.poll(() => document.activeElement).toBe(page);
});
