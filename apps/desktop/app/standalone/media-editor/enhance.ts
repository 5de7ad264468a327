// Finds the media of a page and puts each piece into a box. Markers of older pages become ordinary media on the way.
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { attachChrome } from './box-chrome.ts';
import { classifyMediaUrl, EMBED_PROVIDERS, YT, youtubeIdIn, youtubePlayer } from './media-address.ts';
import { type BoxParts, boxAround, MEDIA_ATTR } from './media-box.ts';
import { elementFrom, playerFrame, vanillaFor } from './plain-markup.ts';

const OLD_VIDEO = 'data-veskarune-embed';
const OLD_AUDIO = 'data-veskarune-audio';

export const MEDIA_SEL = `video, audio, iframe, img, [${OLD_VIDEO}], [${OLD_AUDIO}]`;

/** Wraps one element when it is media, and leaves it alone when it isn't or is wrapped already. */
export function enhance(node: unknown): void {
  if (!(node instanceof HTMLElement) || node.closest(`[${MEDIA_ATTR}], [${OVERLAY_ATTR}]`)) return;
  if (node.hasAttribute(OLD_VIDEO)) enhanceLegacyEmbed(node);
  else if (node.hasAttribute(OLD_AUDIO)) enhanceLegacyAudio(node);
  else if (node instanceof HTMLIFrameElement) enhanceFrame(node);
  else if (node instanceof HTMLMediaElement) enhanceNative(node);
  else if (node instanceof HTMLImageElement) enhanceImage(node);
}

/** True when the box now shows the address; false leaves it as it was, and the log says why. */
export function changeSource(box: Element, pasted: string): boolean {
  const address = classifyMediaUrl(pasted);
  if (address.kind === 'none') return false;
  if (address.kind === 'invalid') return refuse('✗ invalid URL');
  if (address.kind === 'link') return refuse(`✗ ${address.host} is a web page, not embeddable media`);
  const markup = vanillaFor(address);
  const media = markup && elementFrom(markup);
  if (!media) return false;
  box.replaceWith(media);
  enhance(media);
  return true;
}

function refuse(why: string): false {
  console.info('[lx-media-editor]', why);
  return false;
}

function enhanceFrame(frame: HTMLIFrameElement): void {
  const src = frame.getAttribute('src') ?? '';
  if (YT.test(src)) enhanceVideo(frame);
  else if (EMBED_PROVIDERS.test(src)) enhanceEmbed(frame);
}

function enhanceNative(media: HTMLMediaElement): void {
  const src = media.getAttribute('src') || media.querySelector('source[src]')?.getAttribute('src');
  if (!src) return;
  if (media instanceof HTMLVideoElement) {
    const playable = media.cloneNode(true) as HTMLVideoElement;
    playable.controls = true;
    playable.style.width = '100%';
    const attributes = { 'data-media-src': src, 'data-poster': media.getAttribute('poster') };
    put(media, { kind: 'video', playable, attributes, style: centred(600) });
    return;
  }
  const playable = document.createElement('audio');
  playable.src = src;
  playable.controls = true;
  playable.style.cssText = 'width: 340px; max-width: 100%';
  const style = 'position: relative; display: inline-block; max-width: 100%; padding: 8px';
  put(media, { kind: 'audio', playable, attributes: { 'data-media-src': src }, style });
}

/** A picture keeps its place among its neighbours: its box takes no room of its own. */
function enhanceImage(image: HTMLImageElement): void {
  const src = image.getAttribute('src');
  if (!src) return;
  const playable = image.cloneNode(true) as HTMLElement;
  put(image, { kind: 'image', playable, attributes: { 'data-media-src': src }, style: 'display: contents' });
}

function enhanceVideo(frame: HTMLIFrameElement): void {
  putFrame('youtube', frame);
}

function enhanceEmbed(frame: HTMLIFrameElement): void {
  putFrame('embed', frame);
}

function putFrame(kind: 'youtube' | 'embed', frame: HTMLIFrameElement): void {
  const playable = frame.cloneNode(true) as HTMLElement;
  Object.assign(playable.style, { width: '100%', height: 'auto', aspectRatio: '16 / 9', border: '0' });
  const attributes = { 'data-embed-src': frame.getAttribute('src') };
  put(frame, { kind, playable, attributes, style: centred(640) });
}

function put(original: Element, parts: BoxParts): void {
  if (isOnlyRead()) return;
  attachChrome(boxAround(original, parts), parts.playable, changeSource);
}

/** Nobody saves the page from a preview or from a window of its own: its media stays as it is, and markers still become media. */
function isOnlyRead(): boolean {
  return parent === window || new URLSearchParams(location.search).get('mode') === 'preview';
}

function centred(width: number): string {
  return `position: relative; display: block; max-width: ${width}px; margin-inline: auto`;
}

/** Saved pages often hold a broken player address; the one that was pasted then still tells the film. */
function enhanceLegacyEmbed(marker: HTMLElement): void {
  const id =
    youtubeIdIn(marker.getAttribute('data-embed-src')) ?? youtubeIdIn(marker.getAttribute('data-original-url'));
  if (!id) return;
  const width = Number.parseInt(marker.getAttribute('data-veskarune-embed-width') ?? '', 10) || 560;
  const holder = document.createElement('div');
  holder.style.cssText = `width: 100%; max-width: ${width}px; margin-inline: auto`;
  const frame = elementFrom(playerFrame(youtubePlayer(id), 'YouTube')) as HTMLIFrameElement;
  holder.append(frame);
  marker.replaceWith(holder);
  enhanceVideo(frame);
}

function enhanceLegacyAudio(marker: HTMLElement): void {
  const src = marker.querySelector('audio')?.getAttribute('src') || marker.getAttribute('data-audio-src');
  const audio = src && elementFrom(vanillaFor({ kind: 'audio', src })!);
  if (!audio) return;
  marker.replaceWith(audio);
  enhanceNative(audio as HTMLMediaElement);
}
