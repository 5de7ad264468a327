/** A picture of the page that was drawn again outside gets its new address. */
import { IMAGE_SRC_SEPARATOR, type ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { MEDIA_API_PATH, portableMediaUrl } from '#shared/page/media-references.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';

export function applyImageSrc({ value = '' }: ToolbarAction): void {
  const cut = value.indexOf(IMAGE_SRC_SEPARATOR);
  const selector = value.slice(0, Math.max(0, cut));
  const address = value.slice(cut + 1);
  if (cut < 0 || !selector || !address) return;
  const picture = elementAt(selector);
  if (!(picture instanceof HTMLImageElement)) return;
  const src = portableSrc(address);
  picture.src = src;
  picture.removeAttribute('srcset');
  let elementId: string;
  try {
    elementId = getOrAssignElementId(picture);
  } catch {
    console.warn('[veskarune] [image-regen] applied live but could not key the element — not persisted');
    return;
  }
  sendContentChanged('body', {
    machine: true,
    attributeOps: [
      { elementId, attribute: 'src', value: src },
      { elementId, attribute: 'srcset', value: null },
    ],
  });
}

/** Media of the page's own workspace are named from the page, so that they still show when both have moved. */
export function portableSrc(address: string): string {
  const portable = portableMediaUrl(address, location.href);
  try {
    const url = new URL(portable, location.href);
    const isOwn = url.origin === location.origin && url.pathname.startsWith(MEDIA_API_PATH);
    return isOwn ? url.pathname + url.search : portable;
  } catch {
    return portable;
  }
}
