/*
 * Gathers the names from the menus of three kinds of page and expects none of INSERTIONS to be
 * missing.
 */
import { expect, test } from 'vitest';
import { INSERTIONS } from '#shared/frame/insertions.ts';
import { documentMenus, type MenuDoors } from './document-menus.ts';

test('whatever can be put into a page stands in a menu over it', () => {
  // The null kind stands for an ordinary page: pagesOf turns it into "page".
  const offered = (['doc', 'slides', null] as const).flatMap((kind) => {
    const doors = { kind, isPaged: kind === 'doc', dialogs: [] as readonly string[] } as MenuDoors;
    return documentMenus((key) => key, true, doors).map(({ id }) => id.split('.')[1]);
  });
  expect(Object.keys(INSERTIONS).filter((name) => !offered.includes(name))).toEqual([]);
});
