/*
 * Exercises, in a real browser page, how pictures get into a document and what is read from their
 * addresses. The upload module is replaced for the whole file, so a test decides what an upload
 * answers, while the code that finds, reads and replaces pictures runs as it is. Tests of whole
 * behaviour open a frame from markup and then look at the page and at the messages posted to the
 * host. The smaller helpers are checked by tables of input and expected answer.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openFrame } from '../../core/test-frame.ts';
import { __uploadMediaFile } from '../../editing/pictures/media-upload.ts';
import { elementsUsingFailedFiles } from './failed-files.ts';
import { wordsOfAddress } from './file-words.ts';
import { __dataUriToFile, extractInlineDataImages } from './inline-pictures.ts';
import { buildSourceFigcaption, parseMediaPayload } from './media-commands.ts';
import { rotatedDataUrl } from './picture-tools.ts';
import { isMediaAddress } from './source-dialog.ts';

// Vitest moves this call above the imports, so the modules under test get the replaced upload as
// well.
vi.mock('../../editing/pictures/media-upload.ts', () => ({
  __uploadMediaFile: vi.fn(),
  __currentMediaFolder: () => 'a',
  readAsDataUrl: vi.fn(),
}));
const upload = vi.mocked(__uploadMediaFile);
// Runs after failed tests too, so neither a prepared upload answer nor a stopped clock reaches the
// next test.
afterEach(() => {
  upload.mockReset();
  vi.useRealTimers();
});

/**
 * The default text gives 5336 characters of base64, enough to count as large. A single x gives
 * four, which leaves a picture where it is.
 */
const inline = (type: string, text = 'x'.repeat(4000)) => `data:${type};base64,${btoa(text)}`;

test('pictures in the page itself are uploaded one by one; a signature and small ones stay', async () => {
  const { posted } = openFrame(
    `<img id="a" src="${inline('image/png')}"><img id="b" src="${inline('image/jpeg')}"><img id="small" src="${inline('image/png', 'x')}">` +
      `<figure data-lx-signature><img id="signed" src="${inline('image/png')}"></figure><img id="drawn" src="${inline('image/svg+xml')}">`,
  );
  const b = document.querySelector<HTMLImageElement>('#b')!;
  // The extension in the file name tells the two uploads apart, as both go through this one
  // function.
  upload.mockImplementation(async ({ name }) => {
    // Somebody chooses another picture while this one is on its way.
    if (name.endsWith('.jpg')) b.src = 'other.png';
    return `media/${name.split('.').at(-1)}`;
  });
  // Two runs at once must share the work: two uploads are expected for the two large pictures, not
  // four.
  await Promise.all([extractInlineDataImages(), extractInlineDataImages()]);
  expect(upload).toHaveBeenCalledTimes(2);
  const sources = [...document.images].map((img) => img.getAttribute('src')!.slice(0, 10));
  expect(sources).toEqual(['media/png', 'other.png', 'data:image', 'data:image', 'data:image']);
  // Only the png is announced. The jpeg got another address during its upload, so the uploaded one
  // is neither written nor posted.
  expect(posted('content-changed')).toMatchObject([
    { attributeOps: [{ attribute: 'src', value: 'media/png' }] },
  ]);
});

test('a picture that cannot be uploaded is tried three times, one that cannot be read never', async () => {
  vi.useFakeTimers();
  const { posted } = openFrame(
    `<img src="${inline('image/png')}"><img src="data:image/png;base64,${'%'.repeat(5000)}">`,
  );
  upload.mockRejectedValue(new Error('upload failed (507)'));
  await extractInlineDataImages();
  // Five minutes of fake time go by in steps, with room for further attempts, so the exact list of
  // three messages also proves that no fourth follows. The unreadable picture adds no message.
  for (let i = 0; i < 5; i++) await vi.advanceTimersByTimeAsync(60_000);
  expect(posted('page-client-error').map(({ message }) => message)).toEqual(
    [1, 2, 3].map((n) => `upload failed (attempt ${n}/3): upload failed (507)`),
  );
});

// The extension comes from the subtype in small letters with signs removed: SVG+XML gives svgxml.
// A lone plus leaves nothing, so png stands in, and a type that is no picture gives no file.
test.each([
  ['image/jpeg', 'jpg'],
  ['IMAGE/SVG+XML', 'svgxml'],
  ['image/+', 'png'],
  ['text/html', undefined],
])('%s becomes a file that ends with %s', (type, extension) => {
  expect(__dataUriToFile(inline(type))?.name.split('.').at(-1)).toBe(extension);
});

// Folder, query, extension and leading digits go, and dashes and underscores become spaces. An
// escape that can't be decoded, such as %zz, stays as written instead of throwing.
test.each([
  ['https://a.b/x/1712345678901-old_harbour-wall.JPG?w=2', 'old harbour wall'],
  ['media/%E6%B8%AF.png', '港'],
  ['a/%zz.png', '%zz'],
  ['', ''],
])('%s says "%s"', (address, words) => expect(wordsOfAddress(address)).toBe(words));

// A name is trimmed and goes before the host of the address. Only web addresses become links, so
// ftp leaves plain text, and a script address with no name gives no caption.
test.each([
  [{ publisher: ' The Times ', sourceUrl: 'ftp://a.b' }, 'Quelle: The Times', undefined],
  [{ creator: 'Ada', sourceUrl: 'HTTPS://a.b/c' }, 'Quelle: Ada', 'https://a.b/c'],
  [{ sourceUrl: 'https://a.b/c', sourceLabel: 'From' }, 'Quelle: a.b', 'https://a.b/c'],
  [{ sourceUrl: 'javascript:alert(1)' }, undefined, undefined],
])('the source %j', (attr, text, href) => {
  document.documentElement.lang = 'de-AT';
  const caption = buildSourceFigcaption(attr);
  // Put back before the checks, so that a failing row doesn't leave its language to the next one.
  document.documentElement.lang = '';
  expect(caption?.textContent).toBe(text);
  expect(caption?.querySelector('a')?.href).toBe(href);
});

// Text that isn't an object with a string as src is taken whole as the address. Otherwise known
// keys with string values are kept: the number in poster and the unknown x are dropped.
test.each([
  ['a.png', { src: 'a.png', attr: {} }],
  ['{"src":3}', { src: '{"src":3}', attr: {} }],
  ['null', { src: 'null', attr: {} }],
  ['{"src":"a","poster":1,"publisher":"P","x":"y"}', { src: 'a', attr: { publisher: 'P' } }],
])('the payload %s', (value, payload) => expect(parseMediaPayload(value)).toEqual(payload));

test('a quarter turn swaps the sides of a picture', async () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 40, height: 30 });
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = '#ff0000';
  pen.fillRect(0, 0, 10, 10);
  const picture = Object.assign(new Image(), { src: canvas.toDataURL() });
  await picture.decode();
  const turned = Object.assign(new Image(), { src: rotatedDataUrl(picture, 90)! });
  await turned.decode();
  expect([turned.naturalWidth, turned.naturalHeight]).toEqual([30, 40]);
  // The turned picture is 40 high and the canvas 30, so its lower end is cut off. The red square
  // now covers x 20 to 30 and y 0 to 10, and the pixel checked lies in its middle.
  pen.clearRect(0, 0, 40, 30);
  pen.drawImage(turned, 0, 0);
  // What was at the top left is at the top right.
  expect([...pen.getImageData(25, 5, 1, 1).data]).toEqual([255, 0, 0, 255]);
});

test('at most six elements are named for files that failed, whatever host they were asked of', () => {
  openFrame(
    `${'<img src="../media/a.png?x">'.repeat(7)}<video><source src="clip.mp4"></video><img src="b.png">`,
  );
  // The address belongs to the source element, yet the player around it is named. The fragment
  // doesn't matter, and the empty string and the number are passed over.
  const found = elementsUsingFailedFiles([new URL('clip.mp4#t', document.baseURI).href, '', 3]);
  expect(found.map((el) => el.localName)).toEqual(['video']);
  // The same file name in another folder is no match.
  expect(elementsUsingFailedFiles(['https://h.example/other/a.png'])).toHaveLength(0);
  // Seven pictures match in spite of their query, and the answer stops at six.
  expect(elementsUsingFailedFiles(['media/a.png'])).toHaveLength(6);
});

// The tag matters for data addresses: a picture may have one, a frame may not. The relative
// address with a space passes because it is resolved against the page first.
test.each([
  ['javascript:alert(1)', 'img', false],
  ['data:text/html,x', 'iframe', false],
  ['data:image/png;base64,AA', 'img', true],
  ['../a b.png', 'img', true],
] as const)('%s may be shown in %s: %s', (address, tag, may) => expect(isMediaAddress(address, tag)).toBe(may));
