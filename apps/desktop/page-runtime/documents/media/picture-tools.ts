/** Turns a picture, swaps its file, and shows it lighter, paler or in other colours. Each is one undo step. */
import {
  ADJUST_ATTR,
  AS_IT_IS,
  adjustAttr,
  adjustFilter,
  type PictureAdjustment,
  parseAdjust,
  RECOLOURS,
  type Recolour,
} from '#shared/documents/picture-adjust.ts';
import { bytesOfDataUrl } from '#shared/files/data-url.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { lastingSelector } from '../../core/identity/element-ids.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { IMG_AUTHORED_SRC_ATTR } from '../../core/operations/taken-attributes.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { updateOverlayPosition } from '../../core/selection/selection-chrome.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { h, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { tkField, tkSelect } from '../../core/tool-kit/tool-fields.ts';
import { openToolPopover, type PopoverPlace } from '../../core/tool-kit/tool-popover.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, toolSize } from '../../core/tool-kit/tool-styles.ts';
import { elementAt } from '../../editing/blocks/chosen-blocks.ts';
import { placeAtText } from '../../editing/document-tools/card-place.ts';
import { runDocumentTool } from '../../editing/paragraphs/document-editor.ts';
import { cropBoxOf, turnCrop, uncropPicture } from '../../editing/pictures/crop-box.ts';
import { __uploadMediaFile } from '../../editing/pictures/media-upload.ts';
import { caretInTab } from '../../editing/session/document-places.ts';
import type { ToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { portableSrc } from '../../editing/toolbar/picture-source.ts';
import { wordsOfAddress } from './file-words.ts';

/**
 * The first two find their picture by `target`, or by selection and caret. `imageSwapSrc` takes
 * its selector from the JSON in its value and does nothing without one.
 */
export const PICTURE_COMMANDS: ToolbarCommands = {
  imageAdjust,
  imageRotate,
  imageSwapSrc,
};

/** Writes an adjustment onto the picture. */
export function paint(picture: HTMLElement, adjustment: PictureAdjustment): void {
  // The attribute keeps the adjustment in a form that `parseAdjust` can read back when the card
  // opens again; the styles only show it. With nothing to note, the attribute goes.
  const attribute = adjustAttr(adjustment);
  if (attribute) picture.setAttribute(ADJUST_ATTR, attribute);
  else picture.removeAttribute(ADJUST_ATTR);
  picture.style.filter = adjustFilter(adjustment);
  // `o` is a percentage: 80 is written as 0.8, while 100 clears the property.
  picture.style.opacity = adjustment.o === 100 ? '' : String(adjustment.o / 100);
  dropEmptyStyle(picture);
}

/** Null for a picture that isn't there yet, or whose site keeps its points to itself. */
export function rotatedDataUrl(picture: HTMLImageElement, degrees: number): string | null {
  const { naturalWidth: width, naturalHeight: height } = picture;
  if (!width || !height) return null;
  // A quarter turn swaps the sides: 300 × 200 turned by 90 needs a canvas of 200 × 300.
  const isUpright = degrees % 180 === 0;
  const canvas = document.createElement('canvas');
  canvas.width = isUpright ? width : height;
  canvas.height = isUpright ? height : width;
  try {
    const pen = canvas.getContext('2d');
    if (!pen) return null;
    // Turning happens around the canvas's origin, so that is moved to the middle first. For 300 ×
    // 200 at 90 degrees it lies at (100, 150), and the picture is drawn from (-150, -100) to be
    // centred on it.
    pen.translate(canvas.width / 2, canvas.height / 2);
    pen.rotate((degrees * Math.PI) / 180);
    pen.drawImage(picture, -width / 2, -height / 2);
    // Throws when the picture came from another site without leave to read it. The catch turns
    // that into null.
    return canvas.toDataURL('image/png');
  } catch {
    return null;
  }
}

/** The picture that a command names, else the one that is selected or stands at the caret. */
export function pictureOf(selector?: string): HTMLImageElement | null {
  const range = caretInTab();
  // The node right behind the caret, if the caret stands between nodes. Inside text there are no
  // child nodes, and this is undefined.
  const letter = range?.startContainer.childNodes[range.startOffset];
  for (const el of [selector ? elementAt(selector) : selectedElement, letter]) {
    const picture = el instanceof Element ? (el.matches('img') ? el : el.querySelector('img')) : null;
    if (picture) return picture as HTMLImageElement;
    // A selector that finds no picture ends the search, so a command meant for one picture never
    // falls on the selected one.
    if (selector) return null;
  }
  return null;
}

/** With an adjustment as its value it is made at once, without one a card opens. */
function imageAdjust({ value, target }: ToolbarAction): void {
  const picture = pictureOf(target);
  if (!picture || blockedByReadOnly()) return;
  if (value) {
    // Turns JSON into the notation of the attribute: `{"o":80,"b":10}` becomes `o:80;b:10`, and
    // `parseAdjust` reads both alike.
    const wanted = Object.entries(JSON.parse(value) as object).map(([key, each]) => `${key}:${each}`);
    changePicture(picture, 'Adjust picture', () => paint(picture, parseAdjust(wanted.join(';'))));
  } else openAdjustCard(picture);
}

/** By quarter turns to the right. A picture whose site keeps its points to itself is turned and stored by the shell. */
async function imageRotate({ value = '90', target }: ToolbarAction): Promise<void> {
  const picture = pictureOf(target);
  // Brings any number into 0 to 359: -90 becomes 270 and 450 becomes 90. Full turns, odd angles
  // and values that aren't numbers are dropped in the next line.
  const degrees = ((Number(value) % 360) + 360) % 360;
  if (!picture || !degrees || degrees % 90 || blockedByReadOnly()) return;
  const before = picture.getAttribute('src') ?? '';
  const bytes = bytesOfDataUrl(rotatedDataUrl(picture, degrees) ?? '');
  const name = `${wordsOfAddress(before).replace(/\s+/g, '-') || 'picture'}.png`;
  // The picture has loaded, but its points can't be read here. The host is asked to turn it, and
  // this call ends without changing the page.
  if (!bytes && picture.naturalWidth && /^https?:/.test(before)) {
    const selector = lastingSelector(picture);
    // Stored under the same address that is sent as `src`, so that `imageSwapSrc` can look the
    // angle up by `was` and turn a crop along.
    turning.set(before, degrees);
    postToHost('doc:ui', { open: 'imageRotated', selector, src: before, deg: degrees, name });
    return;
  }
  try {
    if (!bytes) throw new Error('no picture');
    const src = await __uploadMediaFile(new File([bytes], name, { type: 'image/png' }));
    // The upload takes time. If the picture has since left the page or got another file, the
    // result is not put in.
    if (picture.isConnected && picture.getAttribute('src') === before)
      swapFile(picture, src, degrees % 180 !== 0, 'Turn picture', degrees);
  } catch {
    showToast(tr('toolDialogs.rotate.failed'));
  }
}

function imageSwapSrc({ value = '' }: ToolbarAction): void {
  const { selector, src, was, width, height, label } = JSON.parse(value) as Record<string, unknown>;
  const picture = typeof selector === 'string' ? pictureOf(selector) : null;
  if (!picture || typeof src !== 'string' || !src || blockedByReadOnly()) return;
  // Another one may have been put there while this one was made.
  if (typeof was === 'string' && !shows(picture, was)) return;
  const hasSize = Number(width) > 0;
  // The file counts as turned when it is wide where the current one is tall, or the reverse: 300 ×
  // 200 for a picture of 200 × 300. Without a width it counts as not turned.
  const isTurned = hasSize && Number(width) > Number(height) !== picture.naturalWidth > picture.naturalHeight;
  // A label marks a newly made picture, which has no angle; its crop is then removed. Without one,
  // this is the answer to a turn, and the angle noted for the old address applies.
  const degrees = typeof label === 'string' ? undefined : turning.get(String(was));
  swapFile(picture, portableSrc(src), isTurned, typeof label === 'string' ? label : 'Turn picture', degrees);
}

/** By how much the shell turns pictures, by their addresses. */
const turning = new Map<string, number>();

function shows(picture: HTMLImageElement, address: string): boolean {
  // One that didn't load shows a stand-in.
  const src = picture.getAttribute(IMG_AUTHORED_SRC_ATTR) ?? picture.getAttribute('src') ?? '';
  // Relative and whole addresses of one file become equal once resolved against the page. What
  // can't be parsed is compared as it stands.
  const whole = (text: string) => URL.parse(text, document.baseURI)?.href ?? text;
  return whole(src) === whole(address);
}

/** A crop was made for the old picture, and goes, or is turned with it. The room that it took is then the other way round. */
function swapFile(picture: HTMLImageElement, src: string, isTurned: boolean, label: string, degrees = 0): void {
  changePicture(picture, label, () => {
    const box = cropBoxOf(picture);
    if (box && degrees) turnCrop(picture, box, degrees);
    else if (box) uncropPicture(picture, box);
    picture.setAttribute('src', src);
    // A browser would otherwise go on choosing the old file from `srcset` over the new `src`.
    picture.removeAttribute('srcset');
    if (!isTurned) return;
    const [width, height] = [picture.getAttribute('width'), picture.getAttribute('height')];
    // Swapped only as a pair: 300 by 200 becomes 200 by 300. With one side alone there is nothing
    // to exchange.
    if (width && height) {
      picture.setAttribute('width', height);
      picture.setAttribute('height', width);
    }
    const { style } = picture;
    if (box && degrees) return;
    // Only a height in pixels is exchanged. One such as `auto` would leave the picture without its
    // set width.
    if (style.width && style.height.endsWith('px')) [style.width, style.height] = [style.height, style.width];
  });
}

function changePicture(picture: HTMLImageElement, label: string, change: () => void): void {
  runDocumentTool((host) => {
    // A crop's box goes with its picture.
    const el = (cropBoxOf(picture) ? picture.parentElement!.parentElement : picture) ?? picture;
    // Taken before the change, from an element far enough out to hold a crop's box, so that undo
    // brings back the box along with the picture.
    const before = el.outerHTML;
    change();
    // A change that leaves the markup as it was adds no undo step.
    if (el.outerHTML !== before) host.commit([{ el, before }], label);
  });
  updateOverlayPosition();
}

function openAdjustCard(picture: HTMLImageElement): void {
  defineToolCss('adjust-picture', LOOK);
  const first = parseAdjust(picture.getAttribute(ADJUST_ATTR));
  // The raw attributes, null where missing. The parsed adjustment isn't enough to restore them,
  // because `paint` overwrites a filter or opacity that was written by hand.
  const found = [ADJUST_ATTR, 'style'].map((name) => [name, picture.getAttribute(name)] as const);
  // A copy, since the controls write into it while `first` must stay as the measure for closing.
  let now = { ...first };
  const show = () => paint(picture, now);
  const sliders = (['o', 'b', 'c'] as const).map((key) => {
    const input = h('input', 'ap-range');
    Object.assign(input, {
      type: 'range',
      min: key === 'o' ? '0' : '-100',
      max: '100',
      value: String(now[key]),
    });
    input.addEventListener('input', () => {
      now[key] = Number(input.value);
      show();
    });
    return { key, input };
  });
  const recolour = tkSelect({
    options: RECOLOURS.map((name) => ({ value: name, label: tr(`toolDialogs.adjust.${name}`) })),
    value: now.r,
    onChange(name) {
      now.r = name as Recolour;
      show();
    },
  });
  const names = { o: 'opacity', b: 'brightness', c: 'contrast' };
  const card = openToolPopover({
    className: 'ap-card',
    overlay: 'adjust-picture',
    role: 'dialog',
    ariaLabel: tr('toolDialogs.adjust.title'),
    keepCaret: false,
    place: (el) => placeBeside(el, picture),
    closeOnEscape: true,
    closeOnOutsidePress: true,
    // Done, Escape and a press outside all end here and keep the adjustment. The old attributes go
    // back first, so that `changePicture` records the state before the card was opened, not the
    // last preview.
    onClose() {
      // Until now only the screen has changed.
      for (const [name, value] of found) {
        if (value === null) picture.removeAttribute(name);
        else picture.setAttribute(name, value);
      }
      // Compared by final value: opacity moved from 100 to 50 and back leaves the picture as it
      // was found.
      if (!picture.isConnected || adjustAttr(now) === adjustAttr(first)) return;
      changePicture(picture, 'Adjust picture', () => paint(picture, now));
    },
  });
  const reset = () => {
    // Again a copy, or the sliders would write into the shared defaults. The reset is a preview
    // like any other move and is recorded on closing.
    now = { ...AS_IT_IS };
    for (const { key, input } of sliders) input.value = String(now[key]);
    recolour.value = now.r;
    show();
  };
  const foot = h('div', 'ap-foot');
  foot.append(
    tkButton({ label: tr('toolDialogs.adjust.reset'), onClick: reset }),
    tkButton({ kind: 'primary', label: tr('toolDialogs.adjust.done'), onClick: () => card.close() }),
  );
  card.el.append(
    ...sliders.map(({ key, input }) =>
      tkField({ label: tr(`toolDialogs.adjust.${names[key]}`), control: input }),
    ),
    tkField({ label: tr('toolDialogs.adjust.recolour'), control: recolour }),
    foot,
  );
  // Placed only once it is filled, because its measured size decides where it fits.
  card.place();
  sliders[0]!.input.focus({ preventScroll: true });
}

/** Where there is no room beside the picture, the card covers a part of it. */
function placeBeside(card: HTMLElement, picture: Element): PopoverPlace | null {
  const { right, top } = picture.getBoundingClientRect();
  const { width, height } = toolSize(card);
  // In a window 1000 wide, a card of 264 fits while the picture's right edge is at 716 or less: 12
  // pixels of gap before it and 8 behind.
  if (!picture.isConnected || right + width + 20 > innerWidth) return placeAtText(card, picture);
  // Level with the picture's top, but kept 8 pixels inside the window. With a height of 600 and a
  // card of 300, a top of 500 becomes 292 and one of -50 becomes 8.
  return { left: right + 12, top: Math.max(8, Math.min(top, innerHeight - height - 8)), origin: '0 0' };
}

const LOOK = `
.ap-card { width: 264px; padding: 14px; }
.ap-range { display: block; width: 100%; height: 24px; accent-color: var(--ds-accent); }
.ap-foot { display: flex; justify-content: flex-end; gap: 8px; margin-top: 12px; }
`;
