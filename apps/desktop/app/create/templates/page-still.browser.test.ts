import { expect, test } from 'vitest';
import { pageStill } from './page-still.ts';

test('a page is drawn with its own styles, as in a window of that size', async () => {
  const address = pageStill(
    `<!doctype html><html><head><style>:root { --ground: rgb(10, 200, 30) } body { margin: 0 }
@media (width > 500px) { div { height: 50vh; background: var(--ground) } }</style></head>
<body><div>a &amp; b<br>\u0007<svg><path d="M0 0"/></svg></div><p>1 &lt; 2</p></body></html>`,
    600,
    300,
  );
  const picture = new Image();
  picture.src = await asData(address);
  await picture.decode();
  expect([picture.naturalWidth, picture.naturalHeight]).toEqual([600, 300]);
  const paper = new OffscreenCanvas(600, 300).getContext('2d')!;
  paper.drawImage(picture, 0, 0);
  const at = (y: number) => [...paper.getImageData(590, y, 1, 1).data];
  expect(at(140)).toEqual([10, 200, 30, 255]);
  expect(at(160)[3]).toBe(0);
});

test('shown small, it keeps the layout of its window, and its ground reaches the bottom', async () => {
  const page = `<style>body { margin: 0; background: rgb(0, 0, 255) } p { margin: 0; width: 50vw; height: 9vh; background: red }
@media (min-width: 601px) { p { display: none } } @media screen and (max-width: 500px) { p { background: lime } }</style><p></p>`;
  const picture = new Image(150, 75);
  picture.src = await asData(pageStill(page, 600, 300));
  await picture.decode();
  document.body.append(picture);
  const paper = new OffscreenCanvas(150, 75).getContext('2d')!;
  paper.drawImage(picture, 0, 0, 150, 75);
  picture.remove();
  const at = (x: number, y: number) => [...paper.getImageData(x, y, 1, 1).data].slice(0, 3).join();
  expect([at(70, 3), at(80, 3), at(70, 72)]).toEqual(['255,0,0', '0,0,255', '0,0,255']);
});

/** Only of such an address may a canvas tell its colours. */
async function asData(address: string): Promise<string> {
  const reader = new FileReader();
  const read = new Promise((done) => reader.addEventListener('load', done));
  reader.readAsDataURL(await (await fetch(address)).blob());
  await read;
  return reader.result as string;
}
