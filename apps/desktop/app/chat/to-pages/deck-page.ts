// A presentation from another program as a deck page, with its pictures in it.
import { LEVEL_EM } from '#shared/exports/deck/composition.ts';
import { SKIP_ATTR } from '#shared/page/slide-operations.ts';
import { base64Of } from '../../core/host/file-text.ts';
import { unpackBytes } from '../../drive/viewer/renderers/office/read-package.ts';
import type { PackageParts } from '../../drive/viewer/renderers/office/unpack.ts';
import type { Sides } from '../../drive/viewer/renderers/slides/deck.ts';
import { shrinkPicture } from '../composer/shrink-picture.ts';
import {
  type DeckLayout,
  type DrawnLayoutBox,
  type LayoutBox,
  type LayoutCell,
  type LayoutParagraph,
  type LayoutRun,
  type LayoutSlide,
  parseDeck,
  type TextLayoutBox,
} from './deck-layout.ts';
import { esc, FOOT, HEAD } from './page-frames.ts';

/**
 * The scale cancels out in the page: a box at 128 of a slide 1280 wide is laid out at 160 of 1600,
 * and is written as 10%.
 */
const DECK_WIDTH = 1600;
/**
 * Endings whose image type has another name; any other ending is used as it stands, so "png" gives
 * image/png.
 */
const TYPES: Record<string, string> = { jpg: 'jpeg', jfif: 'jpeg' };

/**
 * Fails when there are no slides, and as the package's reader does. `onLeftOut` hears that something of the file can't be
 * shown in a page.
 */
export async function pptxToDeckHtml(file: Blob, title: string, onLeftOut?: () => void): Promise<string> {
  const archive = await unpackBytes(new Uint8Array(await file.arrayBuffer()));
  const deck = await parseDeck(archive, DECK_WIDTH);
  if (deck.slides.length === 0) throw new Error('no slides');
  // By path and crop, so a picture that stands on several slides with the same crop is read and
  // encoded once.
  const addresses = new Map<string, string>();
  let { leavesOut } = deck;
  for (const { media: path, crop } of deck.slides.flatMap(picturesOf)) {
    if (path === undefined || addresses.has(keyOf(path, crop))) continue;
    const address = await media(archive, path, crop);
    // A picture that isn't in the package gets no entry: its box then comes out empty, and the
    // caller hears that something is left out.
    if (address) addresses.set(keyOf(path, crop), address);
    else leavesOut = true;
  }
  // Called once at most, after the last picture, since a missing picture counts as much as what
  // the layout left out.
  if (leavesOut) onLeftOut?.();
  const slides = deck.slides.map((slide) => slideHtml(slide, deck, addresses));
  return HEAD(title, deck) + slides.join('\n') + FOOT;
}

/** Empty for a box that shows nothing. */
export function boxHtml(box: LayoutBox, deck: DeckLayout, picture?: string): string {
  const place = `left:${pct(box.x, deck.width)};top:${pct(box.y, deck.height)};width:${pct(box.w, deck.width)};height:${pct(box.h, deck.height)}`;
  const turn = box.turn ? `;transform:rotate(${box.turn}deg)` : '';
  if (box.kind === 'picture') {
    // The mirror goes on the picture and the turn on the box around it. On one element the later
    // transform would replace the earlier.
    const mirror = box.mirrored ? `;transform:scale(${MIRRORS[box.mirrored]})` : '';
    if (!picture) return '';
    const shown = `<img src="${esc(picture)}" alt="" style="width:100%;height:100%;object-fit:contain${mirror}">`;
    // With "display:contents" the link makes no box of its own, so the picture's 100% still means
    // the box around it.
    const content = box.link ? `<a href="${esc(box.link)}" style="display:contents">${shown}</a>` : shown;
    return `<div data-lumivex-box style="${place}${turn}">${content}</div>`;
  }
  if (box.kind === 'table') {
    const rows = box.rows.map((cells) => `<tr>${cells.map(cellHtml).join('')}</tr>`);
    const size = box.sizePx ? ` style="font-size:${cqw(box.sizePx, deck)}"` : '';
    return `<div data-lumivex-box style="${place}${turn}"><table${size}>${rows.join('')}</table></div>`;
  }
  if (box.kind === 'drawing') return `<div data-lumivex-box style="${place}${turn}">${drawingHtml(box)}</div>`;
  const content = textHtml(box, deck);
  // An empty paragraph is written as "&nbsp;" to keep its height, so that has to go as well as the
  // tags before asking whether words are left. A box without words stays if its fill or rim can be
  // seen.
  const isEmpty = !content.replace(/&nbsp;|<[^>]*>/g, '').trim();
  return isEmpty && !box.fill && !box.rim
    ? ''
    : `<div data-lumivex-box style="${place};${boxStyle(box, deck)}${turn}">${content}</div>`;
}

const MIRRORS = { across: '-1,1', down: '1,-1', both: '-1,-1' };

/**
 * The outline and the rim stay in the slide's own units, unlike the box's place: the viewBox has
 * the shape's own size and is stretched to the box. Half of the rim lies outside the outline,
 * which "overflow:visible" keeps from being cut off.
 */
function drawingHtml({ outline, size, fill, rim, mirrored }: DrawnLayoutBox): string {
  const mirror = mirrored ? `;transform:scale(${MIRRORS[mirrored]})` : '';
  const stroke = rim ? ` stroke="${rim.color}" stroke-width="${rim.px}"` : '';
  return (
    `<svg viewBox="0 0 ${size.join(' ')}" preserveAspectRatio="none" aria-hidden="true" ` +
    `style="display:block;width:100%;height:100%;overflow:visible${mirror}">` +
    `<path d="${esc(outline)}" fill="${fill}"${stroke}/></svg>`
  );
}

function cellHtml({ text, across, down }: LayoutCell): string {
  const spans = (across > 1 ? ` colspan="${across}"` : '') + (down > 1 ? ` rowspan="${down}"` : '');
  // Escaped first: the other way round, the line breaks put in here would be escaped too.
  return `<td${spans}>${esc(text).replaceAll('\n', '<br>')}</td>`;
}

/** `value` as a part of `whole`, in percent. */
export function pct(value: number, whole: number): string {
  // Going through Number drops trailing zeros: 800 of 1600 gives "50%", not "50.000%", and a third
  // gives "33.333%".
  return `${Number(((value / whole) * 100).toFixed(3))}%`;
}

/**
 * An address at which a page shows a picture of the package without the package. Nothing for one that isn't there. What is cut
 * off isn't in it.
 */
export async function media(archive: PackageParts, path: string, crop?: Sides): Promise<string | undefined> {
  // Only the package's own entries count, not names that every object inherits, such as
  // "constructor".
  if (!Object.hasOwn(archive, path)) return undefined;
  const name = path.slice(path.lastIndexOf('/') + 1);
  const ending = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  const type = `image/${TYPES[ending] ?? ending}`;
  const whole = new File([archive[path]!], name, { type });
  const picture = await shrinkPicture(crop ? await cut(whole, crop) : whole);
  // The type is that of the picture that came back, which needn't be the one guessed from the
  // ending.
  return `data:${picture.type};base64,${await base64Of(picture)}`;
}

/** The file itself when the browser can't draw it. */
async function cut(file: File, crop: Sides): Promise<File> {
  try {
    const whole = await createImageBitmap(file);
    // Shares of the picture's size, clockwise from the top; a negative one cuts nothing. With 0.25
    // at the left and right, a picture 400 wide gets a canvas of 200 and is drawn at -100, so both
    // outer quarters fall outside.
    const [top, right, bottom, left] = crop.map((side) => Math.max(0, side)) as Sides;
    const width = Math.max(1, Math.round(whole.width * (1 - left - right)));
    const height = Math.max(1, Math.round(whole.height * (1 - top - bottom)));
    const canvas = new OffscreenCanvas(width, height);
    canvas.getContext('2d')!.drawImage(whole, -Math.round(whole.width * left), -Math.round(whole.height * top));
    whole.close();
    // Whatever isn't a JPEG becomes a PNG, which keeps transparent places; the quality has no
    // effect on it.
    const type = file.type === 'image/jpeg' ? file.type : 'image/png';
    return new File([await canvas.convertToBlob({ type, quality: 0.92 })], file.name, { type });
  } catch {
    return file;
  }
}

function picturesOf({ background, boxes }: LayoutSlide): { media?: string; crop?: Sides }[] {
  return [background, ...boxes.filter((box) => box.kind === 'picture')];
}

/**
 * Entries are stored and looked up by this key, so both sides must pass the same crop. The same
 * picture under two crops has two entries; without a crop the key is the path alone.
 */
function keyOf(path: string, crop: readonly number[] = []): string {
  return [path, ...crop].join(' ');
}

function slideHtml(
  { background, boxes, notes, isHidden }: LayoutSlide,
  deck: DeckLayout,
  addresses: ReadonlyMap<string, string>,
): string {
  const addressOf = (path?: string, crop?: Sides) =>
    path === undefined ? undefined : addresses.get(keyOf(path, crop));
  const ground = addressOf(background.media);
  // The colour is set under the picture too: it shows where the picture is transparent or has no
  // address.
  const style =
    `background-color:${background.color ?? '#fff'};` +
    (ground ? `background-image:url(${ground});background-size:cover;background-position:center;` : '');
  const content = boxes.map((box) =>
    boxHtml(box, deck, box.kind === 'picture' ? addressOf(box.media, box.crop) : undefined),
  );
  const said = notes.trim() && `<div data-lumivex-notes hidden>${esc(notes.trim())}</div>`;
  const skip = isHidden ? ` ${SKIP_ATTR}` : '';
  return `<section data-lumivex-slide data-lumivex-canvas${skip} style="${style}">${content.join('')}${said}</section>`;
}

/** Each run of words has a size of its own, so that of its box stays below it: lines are no higher than their words. */
const OWN_SIZES = 'font-size:1.2cqw;line-height:1.2;';

function boxStyle({ fill, radius, rim, insets, anchor }: TextLayoutBox, deck: DeckLayout): string {
  const corners = { ellipse: 'border-radius:50%;', round: 'border-radius:8%;' };
  // Top and bottom are also measured against the width, because CSS takes padding in percent from
  // the width of the containing block on all four sides.
  const sides = insets && [insets.t, insets.r, insets.b, insets.l].map((side) => pct(side, deck.width));
  const justify = { top: 'flex-start', middle: 'center', bottom: 'flex-end' }[anchor];
  return [
    fill ? `background:${fill};` : '',
    radius ? corners[radius] : '',
    rim ? `border:${cqw(rim.px, deck)} solid ${rim.color};` : '',
    sides ? `padding:${sides.join(' ')};` : '',
    OWN_SIZES,
    `display:flex;flex-direction:column;justify-content:${justify}`,
  ].join('');
}

/** Numbers go on behind what stands between them. */
function textHtml({ paras }: TextLayoutBox, deck: DeckLayout): string {
  const contentOf = (some: readonly LayoutParagraph[]) =>
    some.map((paragraph) => paragraphHtml(paragraph, deck)).join('');
  // Without any bullet no list is needed. Otherwise neighbours are gathered into lists: paragraphs
  // numbered 1, 2, then a plain bullet, then 3 give an "ol", a "ul" and an "ol" that starts at 3.
  if (!paras.some(({ bullet }) => bullet)) return contentOf(paras);
  const lists: LayoutParagraph[][] = [];
  for (const paragraph of paras) {
    const last = lists.at(-1);
    const goesOn = last && followsIn(last, paragraph);
    if (goesOn) last.push(paragraph);
    else lists.push([paragraph]);
  }
  return lists
    .map((list) => {
      const { number } = list[0]!;
      const [tag, start] = number === undefined ? ['ul', ''] : ['ol', number > 1 ? ` start="${number}"` : ''];
      return `<${tag}${start} style="margin:0;padding-left:1.2em">${contentOf(list)}</${tag}>`;
    })
    .join('');
}

function followsIn(list: readonly LayoutParagraph[], { number, level }: LayoutParagraph): boolean {
  const last = list.at(-1)!;
  // If either has no number, they belong together only when neither has one.
  if (number === undefined || last.number === undefined) return number === last.number;
  // A number that skips, repeats or changes its level begins a new list, whose start then shows
  // the file's own number.
  return number === last.number + 1 && level === last.level;
}

function paragraphHtml({ runs, bullet, align, lineSpacing, level }: LayoutParagraph, deck: DeckLayout): string {
  const style = [
    `text-align:${align};`,
    lineSpacing ? `line-height:${lineSpacing};` : '',
    level > 0 ? `margin-left:${level * LEVEL_EM}em;` : '',
  ].join('');
  const words = runs.map((run) => runHtml(run, deck)).join('');
  return bullet ? `<li style="${style}">${words}</li>` : `<p style="${style}">${words || '&nbsp;'}</p>`;
}

/**
 * As a share of the container's width, so that letters and rims grow and shrink with the slide: 40
 * of 1600 gives "2.500cqw".
 */
function cqw(px: number, { width }: DeckLayout): string {
  return `${((px / width) * 100).toFixed(3)}cqw`;
}

function runHtml(run: LayoutRun, deck: DeckLayout): string {
  if (run.br) return '<br>';
  const { text, sizePx, bold, italic, color, font, underlined, struck, shift } = run;
  // A quote in a name would end it, and an address could follow.
  const family = font?.replace(/[^\p{L}\p{N} -]/gu, '').trim();
  const style = [
    `font-size:${cqw(sizePx, deck)};`,
    bold ? 'font-weight:700;' : '',
    italic ? 'font-style:italic;' : '',
    color ? `color:${color};` : '',
    family ? `font-family:'${family}',system-ui,sans-serif;` : '',
    underlined || struck
      ? `text-decoration:${[underlined && 'underline', struck && 'line-through'].filter(Boolean).join(' ')};`
      : '',
  ].join('');
  // Stands inside the span, so that the raised or lowered words take their smaller size from that
  // of the run.
  const tag = shift && { super: 'sup', sub: 'sub' }[shift];
  const words = `<span style="${style}">${tag ? `<${tag}>${esc(text)}</${tag}>` : esc(text)}</span>`;
  return run.link ? `<a href="${esc(run.link)}">${words}</a>` : words;
}
