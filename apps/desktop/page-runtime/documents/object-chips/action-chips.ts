/**
 * Small buttons beside a selected object, each of which opens the one editor that the object needs. They stand above its
 * right corner.
 */
import { FORM_GROUP_CLASS, SAVE_ATTR } from '#shared/documents/form-markup.ts';
import { readGalleryConfig } from '#shared/frame/gallery-config.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { postToHost, postToHostOr } from '../../core/frame/host-link.ts';
import { lastingSelector } from '../../core/identity/element-ids.ts';
import { addSelectionPart } from '../../core/selection/selection-chrome.ts';
import type { ChromeBox } from '../../core/selection/selection-tracking.ts';
import { addActionChip } from '../../core/tool-kit/action-chip.ts';
import type { ToolIcon } from '../../core/tool-kit/tool-icons.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { __classifyFormFieldKind } from '../forms/field-markup.ts';
import { __openFormInputEditor } from '../forms/form-commands.ts';
import { __openLandingPageEditor } from '../forms/landing-dialog.ts';
import { __resolveMediaSrcTarget, editSource } from './edit-source.ts';
import { isDoorOpen } from './open-doors.ts';

/**
 * The satisfies check tests each entry as a ToolIcon and still keeps the exact keys, so a misspelt
 * glyph name fails to compile.
 */
export const CHIP_GLYPHS = {
  options: { svg: '<path d="M9 6h11M9 12h11M9 18h11"/><path d="M4 6h.01M4 12h.01M4 18h.01"/>' },
  field: { svg: '<rect x="3" y="7" width="18" height="10" rx="2"/><path d="M7 10v4"/>' },
  gallery: { svg: '<rect x="3" y="4" width="18" height="16" rx="2"/><path d="M3 16l5-5 5 5 3-3 5 5"/>' },
  booking: { svg: '<rect x="4" y="5" width="16" height="15" rx="2"/><path d="M4 10h16M8 3v4M16 3v4"/>' },
  landing: { svg: '<path d="M5 12h13M12 6l6 6-6 6"/>' },
  spark: { svg: '<path d="M12 4l1.8 5.2L19 11l-5.2 1.8L12 18l-1.8-5.2L5 11l5.2-1.8z"/>' },
  swap: { svg: '<path d="M4 8h14l-3-3M20 16H6l3 3"/>' },
} satisfies Record<string, ToolIcon>;

export function installActionChips(): void {
  addSelectionPart((target, container, box) => {
    // Asked whenever the part is drawn, not once at installation, so a page that becomes read-only
    // later gets no chips either.
    if (!__EDITOR_READONLY && !target.matches('[data-lxp-playing]')) addChipsFor(target, container, box);
  });
}

/** From the right edge of the object. */
const RIGHT_OFFSET = 12;
/**
 * Used to work out places before a chip exists: in __chipTop, and for the second chip below the
 * first.
 */
const CHIP_HEIGHT = 28;
/** Kept free beside a picture, for the handle that moves it. */
const MOVE_HANDLE = 44;

/**
 * The first branch that fits decides alone. A send button inside a form group is treated as part
 * of the group, and a gallery whose door is closed gets no chip instead of falling through to the
 * media chips.
 */
function addChipsFor(target: Element, container: Element, box: ChromeBox): void {
  const group = target.closest(`.${FORM_GROUP_CLASS}`);
  if (group) __addFormInputActionButton(target, box, container);
  else if (isSendButton(target)) __addLandingPageActionButton(target as HTMLElement, box, container);
  else if (target.matches(GALLERY)) {
    if (isDoorOpen('gallerySettings')) __addConfigGalleryActionButton(target, box, container);
  } else if (target.matches(BOOKING)) {
    if (isDoorOpen('bookingDashboard')) __addConfigBookingActionButton(target, box, container);
  } else {
    // The box of a crop and the figure around a picture show nothing else.
    const isAround = target.matches('[data-lx-crop], figure:has(> img:only-of-type)');
    const media = isAround ? target.querySelector('img') : target;
    // Anything without a source that can be edited, such as a paragraph, ends here without chips.
    if (!media || !__resolveMediaSrcTarget(media)) return;
    __addEditSourceActionButton(media, box, container);
    // The second chip starts at the object's left edge, under the row of the first. For an object
    // at y 100 the first stands at 64 and the second at 64 + 28 + 6 = 98.
    if (media.localName === 'img' && isDoorOpen('pictureDrawing'))
      __addChangeImageActionButton(media, container, {
        topPx: __chipTop(box) + CHIP_HEIGHT + 6,
        leftPx: box.x,
      });
  }
}

export function __addFormInputActionButton(
  input: Element,
  box: ChromeBox,
  container: Element,
  offset = RIGHT_OFFSET,
): void {
  // Looked up again because the function is exported and may be given any element. Without a
  // group, or with a kind that isn't recognised, no chip is added.
  const group = input.closest(`.${FORM_GROUP_CLASS}`);
  const kind = group && __classifyFormFieldKind(group);
  if (!group || !kind) return;
  const icon = kind === 'choice' ? CHIP_GLYPHS.options : CHIP_GLYPHS.field;
  const label = formFieldChipLabel(kind);
  addEndChip(container, box, offset, 'form-input-action', [label, label], icon, () =>
    __openFormInputEditor(group, kind),
  );
}

export function __addLandingPageActionButton(
  button: HTMLElement,
  box: ChromeBox,
  container: Element,
  offset = RIGHT_OFFSET,
): void {
  // The short text is the label, the longer role of title goes to the second one. The overlay name
  // is the same as for form fields.
  const words = [tr('toolDialogs.landing.chip'), tr('toolDialogs.landing.chipTitle')] as const;
  addEndChip(container, box, offset, 'form-input-action', words, CHIP_GLYPHS.landing, () =>
    __openLandingPageEditor(button),
  );
}

export function __addConfigGalleryActionButton(
  block: Element,
  box: ChromeBox,
  container: Element,
  offset = RIGHT_OFFSET,
): void {
  // Selector and settings are read on the click, so changes made to the block since the chip was
  // drawn are included.
  addEndChip(container, box, offset, 'gallery-config-action', chipWords('gallery'), CHIP_GLYPHS.gallery, () =>
    postToHost(
      'gallery:config-open',
      readGalleryConfig(lastingSelector(block), (name) => block.getAttribute(name)),
    ),
  );
}

export function __addConfigBookingActionButton(
  block: Element,
  box: ChromeBox,
  container: Element,
  offset = RIGHT_OFFSET,
): void {
  addEndChip(container, box, offset, 'booking-config-action', chipWords('booking'), CHIP_GLYPHS.booking, () => {
    const cssSelector = lastingSelector(block);
    // An empty attribute counts as missing, which is why || is used. A block known only by its
    // card name may have neither id, and the host is then told null.
    const widgetId =
      block.getAttribute('data-lumivex-dataset-id') || block.getAttribute('data-lumivex-booking-id') || null;
    console.info('[booking-config] btn-click', { cssSelector, widgetId });
    // Cleared by the error handler, so that a failed send isn't followed by the message that it
    // was sent.
    let isSent = true;
    postToHostOr(
      (error) => {
        isSent = false;
        console.error('[booking-config] ipc-send threw — renderer not attached?', error);
      },
      'booking:config-open',
      { cssSelector, widgetId },
    );
    if (isSent) console.info('[booking-config] ipc-sent');
  });
}

/** Stays clear of the handle that moves the picture: on a narrow one it goes below its place. */
export function __addChangeImageActionButton(
  target: Element,
  container: Element,
  place: { topPx: number; leftPx: number },
): void {
  const [label, title] = chipWords('image');
  const { left, right } = target.getBoundingClientRect();
  // Placed first and measured afterwards, because the width depends on the translated label.
  const chip = addActionChip({
    container,
    overlay: 'change-image-action',
    label,
    title,
    icon: CHIP_GLYPHS.spark,
    top: Math.max(0, place.topPx),
    left: Math.max(6, place.leftPx),
    onClick() {
      // Resolved on the click, so the host gets the source that the picture has by then. If no
      // picture is found, the element itself is named and the source is an empty string.
      const media = __resolveMediaSrcTarget(target);
      const picture = media?.tag === 'img' ? media.el : target;
      postToHost('image-regen-request', {
        cssSelector: lastingSelector(picture),
        currentSrc: media?.currentSrc ?? '',
      });
    },
  });
  // For a picture that ends at 300 in a wide window the limit is 256: a chip ending at 240 stays,
  // one ending at 280 moves.
  const limit = Math.min(right, innerWidth || 1280) - MOVE_HANDLE;
  if (chip.getBoundingClientRect().right <= limit) return;
  // Moves to the picture's left edge, but at least 6 from the window's, and one row down: 34 is
  // the chip's height of 28 and a gap of 6. A planned top of 98 becomes 132.
  chip.style.setProperty('left', `${Math.round(Math.max(6, left))}px`, 'important');
  chip.style.setProperty('top', `${Math.round(Math.max(0, place.topPx) + 34)}px`, 'important');
}

/**
 * With a place, the chip is put by its left edge and the box and offset don't count. Without one,
 * it hangs from the object's right edge like the others.
 */
export function __addEditSourceActionButton(
  target: Element,
  box: ChromeBox,
  container: Element,
  offset = RIGHT_OFFSET,
  place?: { topPx: number; leftPx: number },
): void {
  addActionChip({
    container,
    overlay: 'edit-source-action',
    label: tr('toolDialogs.editSource.title'),
    title: tr('toolDialogs.editSource.chipTitle'),
    icon: CHIP_GLYPHS.swap,
    ...(place
      ? { top: Math.max(0, place.topPx), left: place.leftPx }
      : { top: __chipTop(box), right: actionAnchorRight(box) - offset }),
    onClick: () => editSource(target),
  });
}

/** Above the object; inside it where there is no room above. */
export function __chipTop({ y }: ChromeBox): number {
  // An object at y 100 gets its chip at 64. At y 39 only 3 would remain above, so the chip goes
  // inside, to 47. When the object's top is scrolled far out of view, the chip stays at 8.
  const above = y - CHIP_HEIGHT - 8;
  return above >= 4 ? above : Math.max(8, y + 8);
}

/**
 * An object wider than the window would carry its chips out of sight, so the window's edge is the
 * limit: x 1000 and width 600 in a window of 1280 give 1280. That number also stands in when the
 * window reports a width of 0.
 */
export function actionAnchorRight({ x, w }: ChromeBox): number {
  return Math.min(x + w, innerWidth || 1280);
}

const GALLERY = '[data-lumivex-card="gallery"], [data-lumivex-gallery-mode], [data-lumivex-gallery-folders]';
const BOOKING = '[data-lumivex-booking-id], [data-lumivex-card="booking"]';

/** The button that sends a form, or the words in it. */
function isSendButton(el: Element): boolean {
  // A button without a type sends its form by HTML's own default, so it counts as well. Outside a
  // form nothing does, not even an element with the save attribute.
  return (
    el.closest('form') !== null &&
    el.matches(`[${SAVE_ATTR}], button:not([type]), button[type="submit" i], input[type="submit" i]`)
  );
}

/**
 * Each name needs two texts in the string table, for example chips.image and chips.imageTitle.
 */
function chipWords(name: 'gallery' | 'booking' | 'image'): readonly [label: string, title: string] {
  return [tr(`toolDialogs.chips.${name}`), tr(`toolDialogs.chips.${name}Title`)];
}

function formFieldChipLabel(kind: string): string {
  return tr(`toolDialogs.chips.${kind === 'choice' ? 'options' : 'field'}`);
}

/**
 * Shared by the form, landing page, gallery and booking chips, so that they stand at the same
 * height and distance from the right edge.
 */
function addEndChip(
  container: Element,
  box: ChromeBox,
  offset: number,
  overlay: string,
  [label, title]: readonly [label: string, title: string],
  icon: ToolIcon,
  onClick: () => void,
): void {
  addActionChip({
    container,
    overlay,
    label,
    title,
    icon,
    top: __chipTop(box),
    right: actionAnchorRight(box) - offset,
    onClick,
  });
}
