/** Puts a picture, a film or a sound that the person chooses in the place of a placeholder for one. */
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { showToast } from '../../core/tool-kit/toast.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { runDocumentTool } from '../../editing/paragraphs/document-editor.ts';
import { __uploadMediaFile } from '../../editing/pictures/media-upload.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
import { chooseFile } from '../media/choose-file.ts';
import { wordsOfAddress } from '../media/file-words.ts';
import { refreshPlaceholderBanner, removePlaceholderMarker } from './banner.ts';
import { mediaPlaceholderKind, PLACEHOLDER_ATTR } from './unfilled.ts';

type Kind = 'image' | 'video' | 'any';

/**
 * Nothing is uploaded here: the chooser is given a callback, and fillWith runs only once a file
 * comes back. Its promise is dropped with void, so fillWith has to report a failed upload itself.
 */
export function fillMediaPlaceholder(placeholder: Element, kind: Kind): void {
  if (blockedByReadOnly()) return;
  chooseFile(
    'placeholder-file',
    ACCEPTED[kind],
    (file) => void fillWith(placeholder as HTMLElement, kind, file),
  );
}

/** In a document the text around a placeholder takes the click before anything is selected. */
export function documentPlaceholderClick(event: MouseEvent): void {
  const placeholder = elementOf(event.target)?.closest(`[${PLACEHOLDER_ATTR}]`);
  // A placeholder outside a document tab, or one that wants text, gives null here, and the click
  // goes on untouched to the other listeners.
  const kind = placeholder?.closest(DOC_TAB) ? mediaPlaceholderKind(placeholder) : null;
  if (!kind || !__EDITOR_MODE_DETECT__ || event.button !== 0) return;
  event.preventDefault();
  // Later click listeners, chooseItsWords among them, don't get this click, so nothing is selected
  // while the chooser opens.
  event.stopImmediatePropagation();
  fillMediaPlaceholder(placeholder!, kind);
}

const ACCEPTED: Readonly<Record<Kind, string>> = {
  image: 'image/*',
  video: 'video/*',
  any: 'image/*,video/*,audio/*',
};
const FILLING_ATTR = 'data-lxp-filling';

async function fillWith(placeholder: HTMLElement, kind: Kind, file: File): Promise<void> {
  const tag = tagFor(file);
  const fits = tag && (kind === 'any' || ACCEPTED[kind].startsWith(tag === 'img' ? 'image' : tag));
  // An img element stays in place and only gets a new src, so it can't take a film or a sound,
  // even when its kind is 'any'.
  if (!fits || (placeholder instanceof HTMLImageElement && tag !== 'img')) {
    showToast(tr('toolDialogs.placeholder.wrongKind'));
    return;
  }
  // The id is assigned before the wait, because it is the only way back to the place if the
  // element is replaced during the upload.
  const id = getOrAssignElementId(placeholder);
  placeholder.setAttribute(FILLING_ATTR, '');
  try {
    const address = await __uploadMediaFile(file);
    // The page may have been put in anew in the meantime.
    const place = placeholder.isConnected ? placeholder : liveElementsByIds([id])[0];
    if (place) put(place as HTMLElement, tag, address, file.name);
  } catch {
    showToast(tr('toolDialogs.placeholder.failed'));
  } finally {
    placeholder.removeAttribute(FILLING_ATTR);
  }
}

/**
 * A file whose type the browser doesn't know has an empty type, gives null and is refused as the
 * wrong kind.
 */
function tagFor({ type }: File): 'img' | 'video' | 'audio' | null {
  if (type.startsWith('image/')) return 'img';
  if (type.startsWith('video/')) return 'video';
  return type.startsWith('audio/') ? 'audio' : null;
}

function put(place: HTMLElement, tag: 'img' | 'video' | 'audio', address: string, name: string): void {
  runDocumentTool((host) => {
    place.removeAttribute(FILLING_ATTR);
    // Taken after the filling mark is gone and before the marker is, so the recorded state holds
    // the placeholder as it was, without the passing mark.
    const before = place.outerHTML;
    removePlaceholderMarker(place);
    if (place instanceof HTMLImageElement) {
      // A srcset left behind would win over the new src.
      place.removeAttribute('srcset');
      place.src = address;
      place.alt ||= wordsOfAddress(name);
    } else {
      place.replaceChildren();
      const media = document.createElement(tag);
      media.src = address;
      if (media instanceof HTMLImageElement) media.alt = wordsOfAddress(name);
      else media.controls = true;
      // A place with a size of its own is covered; any other takes the height of what stands in it.
      const hasHeight = place.offsetHeight > 40 && getComputedStyle(place).display !== 'inline';
      media.style.cssText = hasHeight
        ? 'display:block;width:100%;height:100%;object-fit:cover'
        : 'max-width:100%;height:auto';
      place.append(media);
    }
    host.commit([{ el: place, before }], 'Fill in');
  });
  refreshPlaceholderBanner();
}
