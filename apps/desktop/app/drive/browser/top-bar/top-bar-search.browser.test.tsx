// The search above the drive, worked with the keyboard alone.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { collectSearchableItems } from '../../search/searchable-items.ts';
import { TopBarSearch } from './top-bar-search.tsx';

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
  await userEvent.keyboard('/ro');
  await expect.poll(chosen).toContain('Road');
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(chosen).toContain('Rome');
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Enter}');
  await expect.poll(() => onOpenFile.mock.calls).toEqual([['ws/Rome.html']]);

  await userEvent.keyboard('/pl');
  await expect.poll(chosen).toContain('Plan');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('drive-search')).toHaveValue('');
  expect(document.activeElement).toBe(document.body);
  const before = page.getByRole('checkbox');
  (before.element() as HTMLElement).focus();
  await userEvent.keyboard('{Control>}k{/Control}pl{Escape}');
  await expect.element(before).toHaveFocus();

  await userEvent.keyboard('{Control>}k{/Control}restore{Enter}');
  await expect.poll(() => onPlace.mock.calls).toEqual([['trash']]);
});

test('Enter opens what holds the new words, and not what held those before', async () => {
  const answers = new Map<string, (found: Response) => void>();
  vi.stubGlobal(
    'fetch',
    (address: string) => new Promise((answer) => answers.set(/q=(\w+)/.exec(address)![1]!, answer)),
  );
  const answer = async (query: string) => {
    await expect.poll(() => answers.has(query)).toBe(true);
    answers.get(query)!(
      Response.json({ results: [{ path: `ws/${query}.html`, name: `${query}.html`, label: query }] }),
    );
  };
  const onOpenFile = vi.fn();
  const none = () => collectSearchableItems([], [], false, String);
  await render(
    <TopBarSearch
      collect={none}
      wsSlug="ws"
      places={[]}
      onOpenFile={onOpenFile}
      onSelectFolder={() => {}}
      onPlace={() => {}}
    />,
  );
  await userEvent.keyboard('/harbour');
  await answer('harbour');
  await expect.poll(() => document.querySelector('[role="option"]')?.textContent).toContain('harbour');
  await userEvent.keyboard('{Control>}a{/Control}lighthouse{Enter}');
  expect(onOpenFile).not.toHaveBeenCalled();
  await answer('lighthouse');
  await expect.poll(() => onOpenFile.mock.calls).toEqual([['ws/lighthouse.html']]);
});
