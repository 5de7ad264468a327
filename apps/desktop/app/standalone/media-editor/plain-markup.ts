// The ordinary markup of each kind of media, as pages keep it.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { type MediaAddress, youtubePlayer } from './media-address.ts';

/** Null for what can't be shown inside a page. */
export function vanillaFor(address: MediaAddress): string | null {
  switch (address.kind) {
    case 'youtube':
      return playerFrame(youtubePlayer(address.id), 'YouTube');
    case 'vimeo':
      return playerFrame(address.embedSrc, 'Vimeo');
    case 'video':
      return `<video src="${escapeHtml(address.src)}" controls></video>`;
    case 'audio':
      return `<audio src="${escapeHtml(address.src)}" controls></audio>`;
    case 'image':
      return `<img src="${escapeHtml(address.src)}" alt="">`;
    default:
      return null;
  }
}

export function playerFrame(src: string, title: string): string {
  return `<iframe src="${escapeHtml(src)}" title="${title}" loading="lazy" allowfullscreen style="width: 100%; aspect-ratio: 16 / 9; border: 0"></iframe>`;
}

/** The first element of a piece of markup. Its scripts don't run. */
export function elementFrom(markup: string): HTMLElement | null {
  const inert = document.createElement('template');
  inert.innerHTML = markup;
  return document.importNode(inert.content, true).firstElementChild as HTMLElement | null;
}
