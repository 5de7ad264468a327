/*
 * Checks that the writer and the reader of a gallery's attributes agree with each other. The first
 * test sends a whole configuration through both and expects it back unchanged, with folder names
 * that clash with the separator and its escape. The second looks at each side alone: which
 * attributes the writer sets or takes away in each mode, and what the reader makes of values that
 * the writer would not produce. No DOM is needed, since a plain object of names and values stands
 * in for the block.
 */
import { expect, test } from 'vitest';
import { type GalleryConfig, galleryAttributes, readGalleryConfig } from './gallery-config.ts';

const block = (config: Partial<GalleryConfig>) => galleryAttributes(config);
/**
 * Cuts the attribute names down so that the expectations stay short. The inner group is optional
 * because the card attribute lacks the "gallery-" part: "data-lumivex-card" becomes "card" and
 * "data-lumivex-gallery-mode" becomes "mode". Null values are kept, so a test can tell a removed
 * attribute from one that was never mentioned.
 */
const written = (attributes: Record<string, string | null>) =>
  Object.fromEntries(
    Object.entries(attributes).map(([name, value]) => [name.replace(/^data-lumivex-(gallery-)?/, ''), value]),
  );

test('what is written into a gallery is read back, whatever its folders are called', () => {
  // Each name strains the escaping in its own way. "Spring, fair" is written as "Spring%2C fair",
  // and "a%2Cb" as "a%252Cb", so that it does not come back with a comma. "%252C,%2C" becomes
  // "%25252C%2C%252C", where reading takes one "25" off each longer sign and turns the bare "%2C"
  // into the comma. The percent sign in "50% off" starts no such sign and stays as it is.
  const folders = ['Spring, fair', 'a%2Cb', '%252C,%2C', '50% off', 'Trips/Summer', 'ü, ß'];
  const config = { cssSelector: '#g', mode: 'custom', folders, autoInclude: true, layout: 'grid' } as const;
  const attributes = block({ ...config, folders });
  // The selector is not among the attributes; it matches because the same one is handed to the
  // reader. All other fields have to survive the trip, the order of the folders included.
  expect(readGalleryConfig('#g', (name) => attributes[name])).toEqual(config);
});

test('only a gallery of chosen folders keeps folders and the choice about later sites', () => {
  const rest = { card: 'gallery', layout: 'grid' };
  // Folders and the choice about later sites are given here, yet both come out as null, so a
  // switch to "all" clears what an earlier "custom" left on the block.
  expect(written(block({ mode: 'all', folders: ['a'], autoInclude: true }))).toEqual({
    ...rest,
    mode: 'all',
    folders: null,
    'auto-include': null,
  });
  // An empty list joins to an empty string, which the writer turns into null, and the reader makes
  // an empty list of a missing attribute again. The choice that was left out is written as the
  // text "false", not removed.
  expect(written(block({ mode: 'custom', folders: [] }))).toEqual({
    ...rest,
    mode: 'custom',
    folders: null,
    'auto-include': 'false',
  });
  // An unknown mode falls back to "all". The list splits into " a ", "" and " b"; trimming and
  // dropping the empty piece leave "a" and "b".
  const odd = { 'data-lumivex-gallery-mode': 'some', 'data-lumivex-gallery-folders': ' a ,, b' };
  // The reader keeps the folders even though the mode came out as "all"; only the writer drops
  // them. The match is partial, so the selector, the layout and the choice about later sites are
  // not compared here.
  expect(readGalleryConfig('', (name) => odd[name as keyof typeof odd])).toMatchObject({
    mode: 'all',
    folders: ['a', 'b'],
  });
});
