/*
 * Runs the picker in a real browser, both embedded and as a gallery, with `fetch` replaced so that
 * no service is needed. `stateOf` builds what the picker opens on, `serve` answers its requests
 * and notes them, and `actions` reads back what was recorded. Each test then presses and types as
 * a person would and looks at what `onChosen` received or what is on the page. Stubs and recorded
 * calls are shared by the whole module, so they are put back after each test.
 */
import axe from 'axe-core';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { DesignKit, KitThemeOptions } from '#shared/service/designs.ts';
import { endMovement } from '../../../../../scripts/end-movement.ts';
import '../../core/kit/look.css';
import { I18nProvider } from '../../core/words/provider.tsx';
import type { KitPickerState } from '../gallery/gallery-state.ts';
import * as runLog from '../run-log/run-log.ts';
import { TemplateKitPicker } from './template-kit-picker.tsx';

// With `spy` the module keeps its real behaviour and its calls can still be counted.
vi.mock('../run-log/run-log.ts', { spy: true });

// The page is taken down first, while `fetch` is still the stub, so nothing it does on leaving
// reaches the network. Clearing the calls lets `actions` begin empty in the next test.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

const THEME: KitThemeOptions = {
  colours: [
    { id: 'default', swatch: '#8a2f1c', swatches: ['#ffffff', '#222222', '#8a2f1c', '#b98237'] },
    { id: 'sea', swatch: '#21486b' },
  ],
  fonts: [{ id: 'default', display: 'Inter', body: 'Inter', query: '' }],
};
/**
 * The name is the slug in capitals, which is why the tests look for a button called X to find the
 * design `x`.
 */
const kit = (slug: string): DesignKit => ({
  slug,
  displayName: slug.toUpperCase(),
  previewUrl: `/${slug}/preview`,
  theme: THEME,
  register: slug,
});
/**
 * `matchCount` is 5 however many slugs are given, and with `hasMore` false the gallery asks for
 * nothing further unless it is narrowed. `more` comes last and so overrides any of this.
 */
const stateOf = (slugs: string, more: Partial<KitPickerState> = {}): KitPickerState => ({
  folderPath: 'ws/Fair',
  prompt: 'Our fair',
  searchText: '',
  title: 'Our fair',
  visualFormat: 'document',
  results: slugs.split(' ').map(kit),
  facets: {},
  selectedFacets: {},
  matchCount: 5,
  hasMore: false,
  popular: false,
  onChosen: vi.fn(),
  ...more,
});

/**
 * Previews get a small page, and any other address gets the same `shelf` whatever was asked, so
 * what a request contained can only be checked in the returned list. Each entry is the address
 * with the body joined on.
 */
function serve(shelf: object = {}) {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (address: string, { body = '' }: { body?: string } = {}) => {
    asked.push(address + body);
    return address.includes('/preview')
      ? new Response('<!doctype html><title>x</title><h1>Old</h1><p>Text</p>')
      : Response.json(shelf);
  });
  return asked;
}

/**
 * One line for each record, with absent parts left out: a colour change reads `template_colour a
 * sea`.
 */
const actions = () =>
  vi
    .mocked(runLog.recordFlowAction)
    .mock.calls.map(([action, detail = {}]) => [action, detail.slug, detail.colour].filter(Boolean).join(' '));

test('the first of three designs is one press away; a change just before it counts', async () => {
  serve();
  const state = stateOf('a b c d');
  const more = { onRefine: vi.fn(), onMore: vi.fn() };
  const screen = await render(
    <I18nProvider>
      <TemplateKitPicker embedded state={state} {...more} />
    </I18nProvider>,
  );
  const tiles = screen.getByTestId('template-kit-card');
  await expect.element(tiles.first()).toHaveAttribute('data-selected', '1');
  // Waits until all three live previews have loaded, so that the colour is changed on finished
  // pages.
  await vi.waitFor(() =>
    expect([...document.querySelectorAll('.kd-dirs-live .kd-frame[data-loaded="1"]')]).toHaveLength(3),
  );
  // The main button is pressed straight after the colour, with no pause, to show that the change
  // is already part of the choice.
  await userEvent.click(screen.getByRole('radio', { name: 'Sea' }));
  await userEvent.click(screen.getByTestId('template-kit-use'));
  expect(state.onChosen).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ slug: 'a', chosenTheme: { colour: 'sea' } }),
  );
  // Leaves time for a record that comes late. The exact list then shows that the change was
  // recorded once and that the design selected from the start was not recorded as a selection.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(actions()).toEqual(['template_colour a sea']);
  // Comes before axe, which measures contrast on the page as it stands; text caught halfway
  // through a fade could fail.
  endMovement();
  expect((await axe.run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations).toEqual([]);
});

test('a design that was chosen stays the choice when the library is narrowed to others', async () => {
  serve();
  const state = stateOf('a b c d e');
  const shown = (now: KitPickerState) => (
    <I18nProvider>
      <TemplateKitPicker embedded state={now} onRefine={() => {}} onMore={() => {}} />
    </I18nProvider>
  );
  const screen = await render(shown(state));
  await userEvent.click(document.querySelector('[data-slug="e"]')!);
  await screen.rerender(shown({ ...state, results: [kit('x')] }));
  // Waits for the new list to be drawn. Without this, the next check could pass on the old page,
  // where `e` is still one of the results.
  await expect.element(screen.getByRole('button', { name: 'X' })).toBeVisible();
  expect(document.querySelector('[data-selected="1"]')?.getAttribute('data-slug')).toBe('e');
  await userEvent.click(screen.getByTestId('template-kit-use'));
  expect(state.onChosen).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ slug: 'e' }));
});

test('the gallery follows what is typed, grows, and leads from one design to the next', async () => {
  const asked = serve({ enabled: true, results: [kit('x'), kit('y')], matchCount: 2, hasMore: false });
  const state = stateOf('a b', { popular: true, withBlank: true });
  const screen = await render(
    <I18nProvider>
      <TemplateKitPicker state={state} heading="Designs" useLabel="Go" onClose={() => {}} />
    </I18nProvider>,
  );
  const use = screen.getByTestId('template-kit-use');
  // Nothing is chosen when the gallery opens, unlike the embedded picker, where the first design
  // is.
  await expect.element(use).toBeDisabled();
  await userEvent.click(screen.getByTestId('template-kit-blank'));
  await userEvent.click(use);
  // The gallery stays open after a choice, since nothing here takes it away, so the same test can
  // go on to choose a design. That is also why it asks about the last call.
  expect(state.onChosen).toHaveBeenLastCalledWith(null);
  // The spaces around the words must be gone from the request, which the check for `q=xy` shows.
  await userEvent.fill(screen.getByLabelText('Find a design by its name'), ' xy ');
  // `exact` matters: otherwise X would also match any longer name with that letter in it, such as
  // "The next design".
  await expect.element(screen.getByRole('button', { name: 'X', exact: true })).toBeVisible();
  expect(asked.some((address) => /popular\?.*offset=0.*q=xy/.test(address))).toBe(true);
  await userEvent.click(screen.getByRole('button', { name: 'X', exact: true }));
  await userEvent.click(screen.getByRole('button', { name: 'The next design' }));
  await expect.element(screen.getByRole('region', { name: 'Y' })).toBeVisible();
  await userEvent.click(use);
  // `chosenTheme` is null because neither colour nor font was changed.
  expect(state.onChosen).toHaveBeenLastCalledWith(expect.objectContaining({ slug: 'y', chosenTheme: null }));
  endMovement();
  expect((await axe.run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] })).violations).toEqual([]);
});

test('the gallery keeps its designs when the service offers none any more', async () => {
  // `askShelf` turns `enabled: false` into null, and `useShelf` treats that as a failure, which
  // leaves the old designs in place.
  const asked = serve({ enabled: false });
  const state = stateOf('a b', { popular: true });
  const screen = await render(
    <I18nProvider>
      <TemplateKitPicker state={state} heading="Designs" useLabel="Go" onClose={() => {}} />
    </I18nProvider>,
  );
  await userEvent.fill(screen.getByLabelText('Find a design by its name'), 'xy');
  await expect.poll(() => asked.some((address) => address.includes('q=xy'))).toBe(true);
  // The poll only shows that the request was sent. The pause lets its answer be dealt with, as the
  // designs would be there before that in any case.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(screen.getByRole('button', { name: 'A', exact: true }).query()).not.toBeNull();
});

test('more designs can be asked for again after a request that has failed', async () => {
  serve({ results: [kit('x')], matchCount: 2 });
  // Takes hold of the stub made by `serve` before it is replaced, so the new one can pass requests
  // on to it.
  const answer = fetch;
  let isDown = true;
  vi.stubGlobal('fetch', async (address: string, more?: RequestInit) => {
    if (isDown && !address.includes('/preview')) return new Response(null, { status: 503 });
    return answer(address, more);
  });
  // From so many on, nothing is asked for by itself.
  const slugs = Array.from({ length: 96 }, (_, at) => `d${at}`).join(' ');
  // 96 is not below `AUTO_LOAD_UNTIL`, so `auto` is false and only the button asks. With 95 the
  // gallery could send a request of its own and blur which one failed.
  const state = stateOf(slugs, { popular: true, hasMore: true });
  const screen = await render(
    <I18nProvider>
      <TemplateKitPicker state={state} heading="Designs" useLabel="Go" onClose={() => {}} />
    </I18nProvider>,
  );
  const more = screen.getByRole('button', { name: 'Show more' });
  await userEvent.click(more);
  // A failed request ends `busy` and leaves the shelf with its `hasMore` as it was, so the button
  // is there to be pressed again.
  await expect.element(more).toBeEnabled();
  isDown = false;
  await userEvent.click(more);
  await expect.element(screen.getByRole('button', { name: 'X', exact: true })).toBeVisible();
});
