/** Shows another file or address in a picture, film, sound or player. */

import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { isVideoPlatformUrl } from '#shared/page/video-platforms.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { assignIdsToDescendants, getElementId } from '../../core/identity/element-ids.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { IMG_AUTHORED_SRC_ATTR } from '../../core/operations/taken-attributes.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { showSelectionOverlay } from '../../core/selection/selection-chrome.ts';
import { elementAt } from '../../editing/blocks/chosen-blocks.ts';
import { runDocumentTool } from '../../editing/paragraphs/document-editor.ts';
import { __uploadMediaFile } from '../../editing/pictures/media-upload.ts';
import type { ToolbarCommand } from '../../editing/toolbar/dispatcher.ts';
import { portableSrc } from '../../editing/toolbar/picture-source.ts';
import { EMBED_ATTR, EMBED_SRC_ATTR, EMBED_URL_ATTR, getSocialMediaEmbed } from '../media/embed-markup.ts';
import { hydrateEmbedsIn } from '../media/embed-upkeep.ts';
import { mediaBesidePage } from '../media/library.ts';
import { isMediaAddress, type MediaTag, openEditSourceDialog } from '../media/source-dialog.ts';
import { isDoorOpen } from './open-doors.ts';

export interface MediaSrcTarget {
  /** The element whose source changes. */
  el: HTMLElement;
  tag: MediaTag;
  currentSrc: string;
}

/** What the shell's gallery was opened for. */
export let __lxEditSourceTarget: MediaSrcTarget | null = null;

export function __resolveMediaSrcTarget(el: Element): MediaSrcTarget | null {
  const target = el as HTMLElement;
  if (el.matches('img, video, audio, iframe')) {
    // A picture that did not load shows a stand-in.
    const currentSrc = el.getAttribute(IMG_AUTHORED_SRC_ATTR) ?? el.getAttribute('src') ?? '';
    return { el: target, tag: el.localName as MediaTag, currentSrc };
  }
  if (el.hasAttribute(EMBED_ATTR)) {
    const currentSrc = el.getAttribute(EMBED_URL_ATTR) || el.getAttribute(EMBED_SRC_ATTR) || '';
    return { el: target, tag: 'embed', currentSrc };
  }
  const audio = el.hasAttribute('data-veskarune-audio') ? el.querySelector('audio') : null;
  return audio && { el: audio, tag: 'audio', currentSrc: audio.getAttribute('src') ?? '' };
}

/** In the shell's gallery for what it holds, else in the frame's own dialog. */
export function editSource(el: Element): void {
  const target = __resolveMediaSrcTarget(el);
  if (!target) return;
  const { tag, currentSrc } = target;
  const isPlayer = tag === 'embed' || tag === 'iframe';
  if (!isDoorOpen('mediaGallery') || (isPlayer && !isVideoPlatformUrl(currentSrc))) {
    __openEditSourceEditor(el);
    return;
  }
  __lxEditSourceTarget = target;
  const mediaType = isPlayer ? 'video' : tag === 'img' ? 'image' : tag;
  postToHost('open-media-gallery', { mediaType, intent: 'edit-source', currentSrc });
}

export function __openEditSourceEditor(el: Element): void {
  const target = __resolveMediaSrcTarget(el);
  if (!target) return;
  openEditSourceDialog({
    tag: target.tag,
    currentSrc: target.currentSrc,
    list: mediaBesidePage,
    upload: __uploadMediaFile,
    onSave: (address) => changeSource(target, address),
    onClose: () => selectedElement?.isConnected && showSelectionOverlay(selectedElement),
  });
}

/** What was chosen in the shell's gallery: for the element that its menu was about, else for the one that a chip stood at. */
export const changeMediaSource: ToolbarCommand = ({ value = '' }) => {
  const { src, alt, selector } = JSON.parse(value) as Record<'src' | 'alt' | 'selector', unknown>;
  const el = typeof selector === 'string' ? elementAt(selector) : null;
  const inner = el && (__resolveMediaSrcTarget(el) ?? innerTarget(el));
  const target = el ? inner : __lxEditSourceTarget;
  if (!target?.el.isConnected || blockedByReadOnly()) return;
  const { tag } = target;
  const isVideo = tag === 'video' || tag === 'iframe' || tag === 'embed';
  const description = typeof alt === 'string' ? alt : undefined;
  if (src === undefined) changeSource(target, target.currentSrc, description);
  if (typeof src !== 'string' || !isMediaAddress(src, isVideo ? 'video' : tag)) return;
  const isPlayed = isVideoPlatformUrl(src);
  if (isVideo && tag !== (isPlayed ? 'embed' : 'video'))
    changePlayer(target.el, isPlayed ? newEmbed(src) : newFilm(src));
  else changeSource(target, src, description);
};

/** A film file and the video of a platform have players of their own. */
function changePlayer(old: HTMLElement, player: HTMLElement | null): void {
  if (!player) return;
  runDocumentTool((host) => {
    const before = old.outerHTML;
    takePlaceOf(old, player);
    host.commit([{ el: player, before }], 'Edit source');
    selectElementForEdit(player);
  });
}

function newFilm(address: string): HTMLElement {
  const film = document.createElement('video');
  film.src = portableSrc(address);
  film.controls = true;
  film.preload = 'metadata';
  film.style.maxWidth = '100%';
  return film;
}

/** A figure is chosen for what it shows. */
function innerTarget(el: Element): MediaSrcTarget | null {
  const media = el.querySelector(`img, video, audio, iframe, [${EMBED_ATTR}]`);
  return media && __resolveMediaSrcTarget(media);
}

/** `alt` is what people are told who can't see a picture; without it, they are told the same as before. */
export function changeSource({ el, tag, currentSrc }: MediaSrcTarget, typed: string, alt?: string): void {
  const address = typed === currentSrc ? currentSrc : portableSrc(typed.trim());
  const isDescribed = el instanceof HTMLImageElement && alt !== undefined && alt !== el.alt;
  const isMoved = address !== '' && address !== currentSrc;
  if (!isMoved && !isDescribed) return;
  runDocumentTool((host) => {
    const before = el.outerHTML;
    const changed = isMoved && tag === 'embed' ? embedFor(el, address) : el;
    if (isDescribed) el.alt = alt;
    if (isMoved && changed === el && tag !== 'embed') {
      el.setAttribute('src', address);
      el.removeAttribute('srcset');
      if (el instanceof HTMLMediaElement) {
        // Another film has another still, and other subtitles.
        el.removeAttribute('poster');
        el.replaceChildren();
        el.load();
      }
    }
    host.commit([{ el: changed, before }], 'Edit source');
    if (changed !== el) selectElementForEdit(changed);
  });
}

/** Another player in place of the old one; for an address without one, the old one remembers the address. */
function embedFor(old: HTMLElement, address: string): HTMLElement {
  const embed = newEmbed(address);
  if (embed) takePlaceOf(old, embed);
  else old.setAttribute(EMBED_URL_ATTR, address);
  return embed ?? old;
}

function newEmbed(address: string): HTMLElement | null {
  const markup = getSocialMediaEmbed(address);
  if (!markup) return null;
  const template = document.createElement('template');
  template.innerHTML = markup;
  return document.importNode(template.content.firstElementChild as HTMLElement, true);
}

function takePlaceOf(old: HTMLElement, player: HTMLElement): void {
  const id = getElementId(old);
  if (id) player.setAttribute(ELEMENT_ID_ATTR, id);
  if (old.hasAttribute('data-lx-object')) player.setAttribute('data-lx-object', '');
  old.replaceWith(player);
  hydrateEmbedsIn(player);
  assignIdsToDescendants(player);
}
