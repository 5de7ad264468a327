/*
 * Runs the gallery in a real browser against a stubbed fetch, from reading the catalogue to
 * creating a file. One table checks which requests the loader makes when an answer is empty or
 * can't be read. The other tests render the gallery and drive it by press and key. Most go through
 * open, which sets the stub before it renders, because the gallery asks for its catalogue as soon
 * as it mounts. The stub is global, so it is taken away after each test.
 */
import axe from 'axe-core';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { Template } from '#shared/service/designs.ts';
import { endMovement } from '../../../../../scripts/end-movement.ts';
import '../../core/kit/look.css';
import { I18nProvider } from '../../core/words/provider.tsx';
import { loadTemplates } from './catalogue.ts';
import { TemplateGallery, type TemplateGalleryProps } from './template-gallery.tsx';

// The gallery is unmounted before the stubs go, so that nothing still on screen can reach the real
// fetch.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

/**
 * Without a category the key is absent, not undefined: spreading undefined adds nothing.
 */
const template = (slug: string, name: string, category?: string): Template => ({
  slug,
  name,
  description: `${name} for everybody`,
  tags: ['pitch'],
  ...(category && { category }),
});
/**
 * The colon in "Pitch: deck" is there for the file name, which has to lose it.
 */
const CATALOGUE = [
  template('blank', 'Blank'),
  template('deck', 'Pitch: deck', 'presentations'),
  template('budget', 'Budget', 'sheets'),
];

// A row gives the locale, the answers in order, how many templates are found and the query of each
// request. French with an empty list or an error object is asked a second time without a locale,
// English is not.
test.each([
  ['fr', [[], CATALOGUE], 3, ['locale=fr', '']],
  ['en', [[]], 0, ['locale=en']],
  ['fr', [{ error: 1 }, CATALOGUE], 3, ['locale=fr', '']],
  ['', ['no json'], 0, ['']],
] as const)('the catalogue in "%s"', async (locale, answers, count, queries) => {
  // The list is also the counter: an address is pushed first, so length - 1 is the index of its
  // answer.
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address.split('?')[1] ?? '');
    const answer = answers[asked.length - 1];
    // A string goes out as plain text, so that reading it as JSON fails.
    return typeof answer === 'string' ? new Response(answer) : Response.json(answer);
  });
  expect(await loadTemplates(locale, new AbortController().signal)).toHaveLength(count);
  expect(asked).toEqual(queries);
});

async function open(props: Partial<TemplateGalleryProps> = {}) {
  // Previews are matched first, so that an address with both parts gets a page and not the
  // catalogue.
  vi.stubGlobal('fetch', async (address: string) =>
    address.includes('/preview')
      ? new Response('<!doctype html><title>x</title><p>Page</p>')
      : Response.json(address.includes('/templates') ? CATALOGUE : {}),
  );
  const onCreate = vi.fn(async () => {});
  const screen = await render(
    <I18nProvider>
      <TemplateGallery place="Files" onCreate={onCreate} onClose={() => {}} {...props} />
    </I18nProvider>,
  );
  await expect.element(screen.getByTestId('template-deck')).toBeVisible();
  return {
    screen,
    onCreate,
    // Reads the document anew at each call, which lets a test poll it until the order has changed.
    names: () => [...document.querySelectorAll('li strong')].map((one) => one.textContent),
  };
}

test('the file is called after the template until the person names it', async () => {
  const { screen, onCreate } = await open();
  const name = screen.getByLabelText('Name');
  const create = screen.getByRole('button', { name: 'Create' });
  await expect.element(create).toBeDisabled();
  await screen.getByTestId('template-deck').click();
  await expect.element(name).toHaveValue('Pitch deck');
  await name.fill('Boats');
  await screen.getByTestId('template-budget').click();
  await expect.element(name).toHaveValue('Boats');
  await create.click();
  expect(onCreate).toHaveBeenCalledWith(CATALOGUE[2], 'Boats');
  // The button works again once onCreate has settled, so a gallery that stays open can create
  // another file.
  await expect.element(create).toBeEnabled();
  endMovement();
  const { violations } = await axe.run('[role="dialog"]', { rules: { 'frame-tested': { enabled: false } } });
  expect(violations.map(({ id, nodes }) => `${id} ${nodes[0]?.html}`)).toEqual([]);
});

test('Tab takes the suggestion, Enter brings the right page to the front, and a shelf shows its own', async () => {
  const { screen, names } = await open();
  const box = document.querySelector<HTMLInputElement>('.tg-prompt input')!;
  box.focus();
  await expect.poll(() => box.dataset.takesTab).toBe('');
  // Kept before Tab is pressed, because the placeholder is what the box's value must equal
  // afterwards.
  const offered = box.placeholder;
  await userEvent.keyboard('{Tab}');
  expect(box.value).toBe(offered);
  expect(document.activeElement).toBe(box);
  await userEvent.fill(box, 'a budget');
  await userEvent.keyboard('{Enter}');
  // "a" is too short to count. "budget" gives Budget 2 for its name and 1 for its description, and
  // Pitch: deck 0, so those two change places behind the blank page.
  await expect.poll(names).toEqual(['Blank', 'Budget', 'Pitch: deck']);
  await screen.getByTestId('template-category-presentations').click();
  // The blank page has no category, so a shelf leaves it out too.
  await expect.poll(names).toEqual(['Pitch: deck']);
  await screen.getByTestId('template-facet-pitch').click();
  await expect.element(screen.getByTestId('template-facet-all')).toHaveAttribute('aria-pressed', 'false');
  await screen.getByTestId('template-facet-pitch').click();
  await expect.element(screen.getByTestId('template-facet-all')).toHaveAttribute('aria-pressed', 'true');
});

// The stub reads isUp at each request, so turning it to true mends the service without a new stub.
test('a catalogue that can’t be read isn’t shown as an empty one, and is read at the second try', async () => {
  let isUp = false;
  vi.stubGlobal('fetch', async () => (isUp ? Response.json(CATALOGUE) : new Response('', { status: 500 })));
  const screen = await render(
    <I18nProvider>
      <TemplateGallery place="Files" onCreate={async () => {}} onClose={() => {}} />
    </I18nProvider>,
  );
  await expect.element(screen.getByText('The templates couldn’t be read.')).toBeVisible();
  isUp = true;
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByTestId('template-deck')).toBeVisible();
});
