// The photos on a visitor's page: first to choose from, then to save.
import { filled } from '#shared/page/dom/reader-words.ts';
import type { PHOTO_LINK_WORDS } from '#shared/page/reader-words.ts';
import type { LinkVisit, OpenedPhoto } from './visited-link.ts';

/**
 * The tiles start locked. choosable unlocks those not yet offered, offer locks them all again and
 * adds save buttons, and end removes what wasn't saved. Photos are numbered from 0 here and from 1
 * in the words that are read out.
 */
export interface PhotoTiles {
  /** How many can still be asked for. */
  left(): number;
  chosen(): number[];
  /**
   * Ticking a box from code fires no change event, so the caller has to count again itself.
   */
  chooseAll(isChosen: boolean): void;
  choosable(onChange: () => void): void;
  /** These can be saved now. */
  offer(photos: readonly number[], request: string): void;
  /** Only what was saved stays. */
  end(): void;
}

export interface PhotosGiven {
  words: typeof PHOTO_LINK_WORDS;
  count: number;
  /** One couldn't be saved. */
  failed(error: unknown): void;
}

const PREVIEWS_AT_ONCE = 4;

/**
 * Returns at once with empty pictures, and the previews fill in later. A photo's number is its
 * place in the tiles array, which each method relies on.
 */
export function drawPhotos(
  place: HTMLElement,
  visit: LinkVisit,
  { words, count, failed }: PhotosGiven,
): PhotoTiles {
  let isOver = false;
  const tiles = Array.from({ length: count }, (_, photo) => {
    const tile = element('li', {});
    const box = element('input', { type: 'checkbox', disabled: true });
    const picture = element('img', { alt: '' });
    const label = element('label', {});
    box.setAttribute('aria-label', filled(words.linkPhoto, { number: photo + 1 }));
    label.append(picture, box);
    tile.append(label);
    return { tile, box, label, picture, isOffered: false, isSaved: false };
  });
  place.replaceChildren(...tiles.map(({ tile }) => tile));
  void drawPreviews();

  async function drawPreviews(): Promise<void> {
    // The loops share this one iterator, so each photo is fetched once. With ten photos they take
    // 0 to 3, and whichever finishes first goes on with 4.
    const left = tiles.entries();
    const draw = async (): Promise<void> => {
      for (const [photo, { picture }] of left) {
        // A preview that fails leaves its picture empty and doesn't stop the loop. The check for
        // the end comes after the wait, as end can't revoke an address that is made after it ran.
        const preview = await visit.preview(photo).catch(() => null);
        if (preview?.shows === 'image' && !isOver) picture.src = URL.createObjectURL(preview.blob);
      }
    };
    await Promise.all(Array.from({ length: PREVIEWS_AT_ONCE }, draw));
  }

  const left = () => tiles.filter(({ isOffered }) => !isOffered);
  return {
    left: () => left().length,
    chosen: () => tiles.flatMap(({ box }, photo) => (box.checked ? [photo] : [])),
    chooseAll: (isChosen) => {
      for (const { box } of left()) box.checked = isChosen;
    },
    choosable(onChange) {
      // Assigning onchange replaces the handler of an earlier round, so a second call doesn't make
      // the boxes report twice.
      for (const { box } of left()) Object.assign(box, { disabled: false, onchange: onChange });
    },
    offer(photos, request) {
      for (const { box } of tiles) Object.assign(box, { disabled: true, checked: false });
      for (const photo of photos) {
        const one = tiles[photo];
        // The same photos are reported at each look, so one that already has its button is passed
        // over, as is a number without a tile.
        if (!one || one.isOffered) continue;
        one.isOffered = true;
        const button = element('button', { type: 'button', textContent: words.linkSave });
        button.setAttribute('aria-label', filled(words.linkSavePhoto, { number: photo + 1 }));
        button.onclick = async () => {
          button.disabled = true;
          // The catch reports the error and yields undefined, which leads to the "again" label
          // below. The button stays and can be pressed once more.
          const original = await visit.original(request, photo).catch((error) => void failed(error));
          button.disabled = false;
          if (!original) {
            button.textContent = words.linkAgain;
            return;
          }
          // From here on, end leaves this tile and its download link in place.
          one.isSaved = true;
          const address = URL.createObjectURL(original.blob);
          const link = element('a', { href: address, download: original.name, textContent: original.name });
          button.replaceWith(link);
          // What may not be drawn gives null, and the label then replaces itself, which keeps the
          // preview.
          one.label.replaceWith(shown(original, address) ?? one.label);
          link.click();
          // The button that was pressed has left the page, so the focus moves to the link in its
          // place.
          link.focus();
        };
        one.tile.append(button);
      }
    },
    end() {
      isOver = true;
      for (const { tile, picture, isSaved } of tiles) {
        if (isSaved) continue;
        URL.revokeObjectURL(picture.src);
        tile.remove();
      }
    },
  };
}

/** Null for what may not be drawn. */
function shown({ shows, name }: OpenedPhoto, address: string): HTMLElement | null {
  if (shows === 'image') return element('img', { src: address, alt: name });
  return shows && element('video', { src: address, controls: true, playsInline: true });
}

/**
 * Sets properties, not attributes, so the names are those of the DOM, such as textContent and
 * playsInline.
 */
function element<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  about: Partial<HTMLElementTagNameMap[Name]>,
): HTMLElementTagNameMap[Name] {
  return Object.assign(document.createElement(name), about);
}
