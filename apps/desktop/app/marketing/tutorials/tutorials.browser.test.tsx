/*
 * Checks the tutorials in a real browser, first as data and then as a screen. The tests of the
 * data go through addresses and the search without rendering anything, while the last one types
 * into the rendered list. They run on the real texts, so a reworded tutorial can change which one
 * is found first.
 */
import axe from 'axe-core';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { I18nProvider } from '../../core/words/provider.tsx';
import { searchTutorials, TUTORIALS, tutorialAddress, tutorialAt } from './tutorials.ts';
import { TutorialsScreen } from './tutorials-screen.tsx';

afterEach(cleanup);

test('each tutorial is whole, and has an address of its own', () => {
  // The sum of the five sections: 3 + 4 + 3 + 3 + 2.
  expect(TUTORIALS.length).toBe(15);
  for (const tutorial of TUTORIALS) {
    // With an empty title, `&&` yields the empty string, which fails the pattern too, so one line
    // checks both. The time has a single digit.
    expect(tutorial.title && tutorial.time).toMatch(/^\d minutes?$/);
    expect(tutorial.intro.some(({ kind }) => kind === 'ul')).toBe(true);
    // The slash at the end is added on purpose: `tutorialAt` must strip it and return the same
    // object, not an equal one.
    expect(tutorialAt(`${tutorialAddress(tutorial)}/`)).toBe(tutorial);
  }
  expect(tutorialAt('/tutorials/writing/nothing')).toBeNull();
});

// Questions as people type them. Endings are cut before the search, so "publishing" is looked for
// as "publish" and "slides" as "slid", and each matches wherever a word begins that way.
test.each([
  ['How do I get my page as PDF?', 'export'],
  ['My formula doesn’t add up', 'formulas'],
  ['I have deleted words and want the earlier version back', 'versions'],
  ['publishing', 'publish'],
  ['presenting my slides', 'slides'],
])('“%s” finds %s first', (asked, task) => expect(searchTutorials(asked)[0]?.task).toBe(task));

// Three ways to a score of 0: no words at all, words that more than half of the tutorials hold and
// that therefore weigh nothing, and a word that none of them holds.
test.each(['', 'the and you', 'xyzzy'])('“%s” finds nothing', (asked) =>
  expect(searchTutorials(asked)).toEqual([]),
);

test('what was found is marked in its sentence', () => {
  // The search looks for "footnot", yet the mark reaches to the end of the word.
  expect(searchTutorials('footnotes')[0]?.snippet).toContain('from <mark>footnotes</mark> to equations');
});

test('the list is searched as one types', async () => {
  await render(
    <I18nProvider>
      <TutorialsScreen />
    </I18nProvider>,
  );
  await userEvent.fill(page.getByRole('searchbox'), 'chart');
  expect(document.querySelectorAll('.tu-list a')[0]?.getAttribute('href')).toBe('/tutorials/show/chart');
  await userEvent.fill(page.getByRole('searchbox'), 'xyzzy');
  await expect.element(page.getByText('Nothing fits these words.', { exact: false })).toBeVisible();
  await userEvent.clear(page.getByRole('searchbox'));
  expect(document.querySelectorAll('.tu-list a').length).toBe(15);
  // The entrance animations must be over first, as axe would otherwise measure the contrast of
  // half-faded text.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  expect((await axe.run(document.querySelector('.mk-page')!)).violations).toEqual([]);
});
