// The search above the drive, worked with the keyboard alone.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { keepSearchWords } from '../../search/search-key.ts';
import { collectSearchableItems } from '../../search/searchable-items.ts';
import { TopBarSearch } from './top-bar-search.tsx';

// The search is unmounted first, while a stubbed fetch is still in place. Then the real globals
// return, so no test answers with another's stub.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

test('a few letters and Enter open a page; the arrows go round; Escape empties the field', async () => {
  const file = (name: string) => ({ name, path: `ws/${name}`, type: 'file' as const });
  const collect = () =>
    collectSearchableItems([], ['Rome.html', 'Road.html', 'Plan.html'].map(file), false, String);
  const onOpenFile = vi.fn();
  const onPlace = vi.fn();
  const page = await render(
    <>
      <TopBarSearch
        collect={collect}
        places={['trash']}
        onOpenFile={onOpenFile}
        onSelectFolder={() => {}}
        onPlace={onPlace}
      />
      <input aria-label="Name" type="checkbox" />
    </>,
  );
  const chosen = () => document.querySelector('[aria-selected="true"]')?.textContent;
  // The slash only leads into the field and isn't typed there; "ro" becomes the query. Road is
  // marked first although the list above names Rome before it.
  await userEvent.keyboard('/ro');
  await expect.poll(chosen).toContain('Road');
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(chosen).toContain('Rome');
  // Down and Up cancel each other, also across the end of the list: with two rows the mark goes
  // from 1 round to 0 and back to 1, so Enter opens Rome.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Enter}');
  await expect.poll(() => onOpenFile.mock.calls).toEqual([['ws/Rome.html']]);

  await userEvent.keyboard('/pl');
  await expect.poll(chosen).toContain('Plan');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('drive-search')).toHaveValue('');
  // The search was entered with nothing focused, so leaving it gives the focus to no other
  // element.
  expect(document.activeElement).toBe(document.body);
  const before = page.getByRole('checkbox');
  (before.element() as HTMLElement).focus();
  // This time the key is pressed on the checkbox, and Escape has to bring the focus back to it.
  await userEvent.keyboard('{Control>}k{/Control}pl{Escape}');
  await expect.element(before).toHaveFocus();

  // The word leads to a guide, not a file, so Enter reports the guide's place and opens no page.
  await userEvent.keyboard('{Control>}k{/Control}restore{Enter}');
  await expect.poll(() => onPlace.mock.calls).toEqual([['trash']]);
});

// The second value is what the field must hold, and null means that it stays empty and without
// focus. Letters count only after a slash or Control+K, and Escape drops what was typed so far.
test.each([
  ['/Ro', 'Ro'],
  ['{Control>}k{/Control}rome or', 'rome or'],
  ['ro', null],
  ['/ro{Escape}', null],
])('%s, typed before the search is there, leaves %s in its field', async (keys, words) => {
  // Stands in for the time before the search is drawn: keys are gathered until end() is called,
  // and the search takes the words over when it mounts.
  const end = keepSearchWords();
  await userEvent.keyboard(keys);
  end();
  await search();
  const field = document.querySelector<HTMLInputElement>('[data-testid="drive-search"]')!;
  await expect.poll(() => field.value).toBe(words ?? '');
  expect(document.activeElement === field).toBe(words !== null);
});

/** The service answers a query when it is told to, with a page of that name. */
async function search({ names = [] as string[] } = {}) {
  // Each request waits here under its query until a test answers it. The pattern takes word
  // characters only, so the tests search for single words.
  const answers = new Map<string, (found: Response) => void>();
  vi.stubGlobal(
    'fetch',
    (address: string) => new Promise((answer) => answers.set(/q=(\w+)/.exec(address)![1]!, answer)),
  );
  const answer = async (query: string, name = query) => {
    // The request may go out some time after the typing, so the answer waits until there is one to
    // resolve.
    await expect.poll(() => answers.has(query)).toBe(true);
    answers.get(query)!(
      Response.json({ results: [{ path: `ws/${name}.html`, name: `${name}.html`, label: name }] }),
    );
  };
  const onOpenFile = vi.fn();
  const files = names.map((name) => ({ name, path: `ws/${name}`, type: 'file' as const }));
  const collect = () => collectSearchableItems([], files, false, String);
  await render(
    <TopBarSearch
      collect={collect}
      wsSlug="ws"
      places={[]}
      onOpenFile={onOpenFile}
      onSelectFolder={() => {}}
      onPlace={() => {}}
    />,
  );
  // Flattens the arguments of all calls, so a single opened page reads as a list with one path.
  return { answer, opened: () => onOpenFile.mock.calls.flat() };
}

const rows = () => [...document.querySelectorAll('[role="option"] .sr-label')].map((row) => row.textContent);

test('Enter opens what holds the new words, and not what held those before', async () => {
  const { answer, opened } = await search();
  await userEvent.keyboard('/harbour');
  await answer('harbour');
  await expect.poll(rows).toEqual(['harbour']);
  // Control+A selects the old word, so the typing replaces it. Enter comes before the service has
  // answered for the new word, and must not open the harbour row.
  await userEvent.keyboard('{Control>}a{/Control}lighthouse{Enter}');
  expect(opened()).toEqual([]);
  await answer('lighthouse');
  await expect.poll(opened).toEqual(['ws/lighthouse.html']);
});

test('a page that has the word comes before names that merely have its letters, and Enter waits for it', async () => {
  const names = ['Reading lines.html', 'Green inverter.html', 'Search engines.html'];
  const { answer, opened } = await search({ names });
  await userEvent.keyboard('/engine');
  await answer('engine', 'Outboard');
  // First the name that contains the word, then the page in which the service found it, then the
  // names that match loosely.
  await expect.poll(rows).toEqual(['Search engines', 'Outboard', 'Reading lines', 'Green inverter']);
  // No name contains "enginee", so Enter is held, and the page that the service finds is the one
  // that opens.
  await userEvent.keyboard('{Escape}/enginee{Enter}');
  expect(opened()).toEqual([]);
  await answer('enginee', 'Outboard');
  await expect.poll(opened).toEqual(['ws/Outboard.html']);
});

test('whoever has gone to a row opens that one, whatever comes before it meanwhile', async () => {
  const { answer, opened } = await search({ names: ['Reading lines.html', 'Green inverter.html'] });
  await userEvent.keyboard('/engine');
  await expect.poll(rows).toHaveLength(2);
  // The mark moves off the first row before the service answers. From then on it belongs to that
  // row's item and not to its position.
  await userEvent.keyboard('{ArrowDown}');
  const chosen = () => document.querySelector('[aria-selected="true"] .sr-label')?.textContent;
  const before = chosen();
  await answer('engine', 'Outboard');
  await expect.poll(rows).toHaveLength(3);
  // Outboard has joined the list, yet the same label is still marked, and Enter opens that one.
  expect(chosen()).toBe(before);
  await userEvent.keyboard('{Enter}');
  expect(opened()).toEqual([`ws/${before}.html`]);
});

test('where the words of files can’t be searched, nobody reads that nothing says them', async () => {
  // A failed service and a search without a match both leave the list empty; the failure must have
  // its own message.
  vi.stubGlobal('fetch', async () => new Response('{}', { status: 500 }));
  await render(
    <TopBarSearch
      collect={() => collectSearchableItems([], [], false, String)}
      wsSlug="ws"
      places={[]}
      onOpenFile={() => {}}
      onSelectFolder={() => {}}
      onPlace={() => {}}
    />,
  );
  await userEvent.keyboard('/harbour');
  await expect
    .poll(() => document.querySelector('.ts-none')?.textContent)
    .toContain('can’t be searched right now');
});
