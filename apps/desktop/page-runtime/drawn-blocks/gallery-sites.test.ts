/*
 * Checks which of three listed sites a gallery shows and in what order, with the slugs joined into
 * one string.
 */
import { expect, test } from 'vitest';
import { shownSites } from './gallery-sites.ts';

const site = (slug: string, day: number) => ({
  slug,
  title: slug,
  url: `http://x/${slug}`,
  publishedAt: `2026-03-0${day}T09:00:00Z`,
});
const listed = [site('new', 4), site('old', 1), site('mid', 2)];

// Chosen sites keep the order of `folders`, and a slug that isn't listed, such as "draft", drops
// out. With the cutoff on 3 March, only "new" from the 4th is added.
test.each([
  ['all', ['old'], false, null, 'new old mid'],
  ['custom', ['mid', 'draft', 'old'], false, null, 'mid old'],
  ['custom', ['old'], true, '2026-03-03T00:00:00Z', 'old new'],
  ['custom', ['mid'], true, null, 'mid new old'],
  ['custom', [], false, null, ''],
] as const)(
  'a gallery of %s with %j, later ones: %j (%s) shows "%s"',
  (mode, folders, autoInclude, since, shown) => {
    const config = { cssSelector: '', layout: 'grid', mode, folders: [...folders], autoInclude } as const;
    expect(
      shownSites({ ...config, folders: [...folders] }, since, listed)
        .map(({ slug }) => slug)
        .join(' '),
    ).toBe(shown);
  },
);
