// The photo library: what the person lets the app see of it, searching, and the phone's own viewer.
import type { PhoneMediaItem, PhoneMediaStatus } from '../../../teammate/phone/native/photo-records.ts';
import { filmOf, pictureOf } from '../library/bytes.ts';
import { findIn } from '../library/find.ts';
import { type LibraryItem, sampleLibrary } from '../library/items.ts';
import { element, showSheet } from '../screen/system-sheet.ts';
import { readSwitches, setSwitches } from '../switches.ts';
import type { Answers } from './answers.ts';
import { refuse } from './refusal.ts';

/**
 * Serves a photo library of sample items through the access that the photos switch grants. Every
 * call that lists or opens items goes through the same visible part: the whole library, its first
 * twelve items, or nothing. Pictures and films are made when asked for and sent as base64. The
 * download of the picture model is only played, with its progress worked out from a stored
 * starting time, and status reports depend on it.
 */
const THUMB_PX = 240;
const LARGE_PX = 1280;
/** Whoever allows only some has chosen these. */
const CHOSEN = 12;
const MODEL_BYTES = 48_000_000;
const MODEL_MS = 6000;

export function photoAnswers(library: readonly LibraryItem[] = sampleLibrary()): Answers<`photos.${string}`> {
  // Evaluated at each call, so a changed switch takes effect without new answers being built.
  // Anything but authorized or limited shows an empty library.
  const visible = (): readonly LibraryItem[] => {
    const { photos } = readSwitches();
    return photos === 'authorized' ? library : photos === 'limited' ? library.slice(0, CHOSEN) : [];
  };
  // Searches just the visible part, so an item that the person didn't allow is refused exactly
  // like one that doesn't exist.
  const itemOf = (id: string) =>
    visible().find((item) => item.id === id) ?? refuse('failed', 'failed: no such item');
  const status = (): PhoneMediaStatus => {
    const { length: total } = visible();
    const meaning = modelState().meaning ?? 'none';
    // Until the model is ready all visible pictures count as left, then none; there is no number
    // in between.
    const picturesLeft = meaning === 'ready' ? 0 : total;
    return {
      access: readSwitches().photos,
      total,
      indexed: total,
      reading: false,
      ready: true,
      picturesLeft,
      meaning,
    };
  };
  // Held in memory and not in storage, so it is off again after a reload.
  let album = false;

  return {
    'photos.status': async () => status(),
    async 'photos.authorize'() {
      if (readSwitches().photos === 'notDetermined') {
        const answer = await showSheet({
          title: 'Tiravel would like to see your photos',
          text: 'So that you can find them here and send them.',
          choices: ['Allow all', 'Choose some', 'Don’t allow'],
        });
        const photos = answer === 'Allow all' ? 'authorized' : answer === 'Choose some' ? 'limited' : 'denied';
        setSwitches({ photos });
      }
      return status();
    },
    async 'photos.search'({ text, max, ask }) {
      // The old program ignores ask and searches by the text alone.
      if (readSwitches().program === 'old') return { hits: findIn(visible(), text, {}, max) };
      return { hits: findIn(visible(), text, ask ?? {}, max) };
    },
    'photos.ask': async () => null,
    // Takes either ids or a stretch of the library. After is a position: after 12 with max 12
    // gives items 12 to 23, counted from zero. Ids come back in library order, and unknown ones
    // are dropped without an error.
    async 'photos.understood'(which) {
      const all = visible();
      const wanted =
        'ids' in which
          ? all.filter(({ id }) => which.ids.includes(id))
          : all.slice(which.after, which.after + which.max);
      return { items: wanted.map(understoodOf) };
    },
    'photos.thumb': async ({ id, size, px }) => ({
      dataBase64: await pictureOf(itemOf(id), size === 'large' ? LARGE_PX : (px ?? THUMB_PX)),
    }),
    async 'photos.export'({ id, maxMb }) {
      const item = itemOf(id);
      const isFilm = item.kind === 'video';
      const dataBase64 = isFilm ? await filmOf(item) : await pictureOf(item, item.width + item.height);
      // Base64 is a third longer than its bytes, hence 0.75. With maxMb 10 the limit is 10,485,760
      // bytes, so 14,000,000 characters, about 10,500,000 bytes, are refused. Without maxMb, or
      // with 0, there is no limit.
      if (maxMb && dataBase64.length * 0.75 > maxMb * 2 ** 20) refuse('failed', 'failed: too_big');
      return { name: item.name, mime: isFilm ? 'video/webm' : 'image/jpeg', dataBase64 };
    },
    async 'photos.open'({ id, atS = 0, info }) {
      const item = itemOf(id);
      const openedAt = performance.now();
      const answer = await showSheet({
        title: item.takenAt ? new Date(item.takenAt).toLocaleString() : item.name,
        body: await shown(item, atS),
        choices: info ? [info, 'Close'] : ['Close'],
        full: true,
      });
      const watchedS = (performance.now() - openedAt) / 1000;
      // The info button exists only if the app gave its label, and its answer is told apart by
      // that label. The time runs from before the picture was made until the sheet closed.
      return { closed: true, info: info !== undefined && answer === info, watchedS };
    },
    'photos.info': async ({ id }) => infoOf(itemOf(id)),
    async 'photos.album'({ on }) {
      // Just asking for the state needs no permission, but switching it either way needs access to
      // the whole library. The refused change leaves the state as it was.
      if (on !== undefined && readSwitches().photos !== 'authorized') return { on: album, needs: 'photos' };
      album = on ?? album;
      return { on: album };
    },
    async 'photos.model'({ start }) {
      // Starts once: a further start doesn't set the time again, so the progress can't fall back.
      // The time is in storage, so a download goes on across a reload.
      if (start && modelState().meaning === null) localStorage.setItem(MODEL_KEY, String(Date.now()));
      return { can: true, ...modelState() };
    },
  };
}

async function shown(item: LibraryItem, atS: number): Promise<HTMLElement> {
  if (item.kind === 'photo') {
    const picture = await pictureOf(item, LARGE_PX);
    return element('img', { src: `data:image/jpeg;base64,${picture}`, alt: item.name });
  }
  const film = element('video', {
    src: `data:video/webm;base64,${await filmOf(item)}`,
    controls: true,
    muted: true,
  });
  // Set before the film has loaded, this becomes the position at which playback begins.
  film.currentTime = atS;
  return film;
}

function infoOf({
  id,
  name,
  kind,
  takenAt,
  duration,
  width,
  height,
  place,
  albums,
  favorite,
  screenshot,
  where,
}: LibraryItem) {
  const [camera, lens] = screenshot ? [null, null] : ['Sample camera', '26 mm ƒ/1.8'];
  const format = kind === 'video' ? 'WebM' : 'JPEG';
  // An estimate from the pixels, not the size of an exported file: a photo of 4000 by 3000 is told
  // as 1,320,000 bytes.
  const bytes = Math.round(width * height * (kind === 'video' ? 0.9 : 0.11));
  const facts = { id, name, kind, takenAt, width, height, place, albums, favorite, screenshot, where };
  // Duration is left out altogether, not set to undefined, when the item has none.
  return { ...facts, camera, lens, format, bytes, ...(duration !== undefined && { duration }) };
}

/** Whoever is on a portrait was counted. */
function understoodOf({
  id,
  kind,
  text,
  seen,
  scene,
  screenshot,
  takenAt,
  atS = 0,
}: LibraryItem): PhoneMediaItem {
  const faces = scene === 'portrait' ? 1 : 0;
  const told = {
    text: text.join('\n'),
    isTextWhole: true,
    faces,
    labels: seen.slice(0, 4),
    screenshot,
    takenAt,
  };
  return { id, kind, ...told, ...(kind === 'video' && { countedFrames: [0, atS] }) };
}

const MODEL_KEY = 'scripted-phone:model';

/** The picture model arrives a few seconds after it was asked for. */
function modelState(): { meaning: string | null; progress?: number; onPhone: number } {
  // A missing entry gives Number(null), which is 0 and means that the model was never asked for.
  const startedAt = Number(localStorage.getItem(MODEL_KEY));
  if (!startedAt) return { meaning: null, onPhone: 0 };
  // Capped at exactly 1, which the next line compares with. After 3 of the 6 seconds it is 0.5,
  // with 24,000,000 bytes on the phone.
  const progress = Math.min(1, (Date.now() - startedAt) / MODEL_MS);
  if (progress === 1) return { meaning: 'ready', onPhone: MODEL_BYTES };
  return { meaning: 'downloading', progress, onPhone: Math.round(MODEL_BYTES * progress) };
}
