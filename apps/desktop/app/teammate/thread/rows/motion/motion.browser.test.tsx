/*
 * Tests the three movements in a real browser: which rows come in, which glide, and what flies.
 * Rows writes down what useEntrance returns at each render, and List gives useFlip real elements
 * to measure. Both hooks remember by scope beyond a single mount, so the two components use
 * different scopes.
 */
import { type ReactNode, useRef } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useEntrance } from './entrance.ts';
import { useFlip } from './flip.ts';
import { fly } from './fly.ts';

const seen: string[] = [];

function Rows({ keys }: { keys: string[] }): ReactNode {
  // One entry per render, such as '0:new', or an empty string when nothing comes in.
  seen.push([...useEntrance('rows', keys)].map(([key, order]) => `${order}:${key}`).join(' '));
  return null;
}

function List({ keys }: { keys: string[] }): ReactNode {
  const list = useRef<HTMLDivElement>(null);
  useFlip(list, keys, 'list');
  return (
    <div ref={list}>
      {keys.map((key) => (
        <p key={key} data-ref={key} data-testid={key} style={{ margin: 0, height: 20 }}>
          {key}
        </p>
      ))}
    </div>
  );
}

test('whoever opens a thread sees its last six rows come in; later ones come alone, and nothing comes twice', async () => {
  const keys = Array.from({ length: 20 }, (_, at) => `r${at}`);
  const { rerender, unmount } = await render(<Rows keys={keys} />);
  await rerender(<Rows keys={[...keys]} />);
  await rerender(<Rows keys={[...keys, 'new']} />);
  // Of 20 keys the last six are r14 to r19. The copied list joins to the same string, so the
  // second render keeps the first result; after that only 'new' is unknown.
  expect(seen).toEqual([...Array(2).fill('0:r14 1:r15 2:r16 3:r17 4:r18 5:r19'), '0:new']);
  await unmount();
  await render(<Rows keys={[...keys, 'new']} />);
  // The shown keys outlive the unmount, so the remounted thread brings in nothing.
  expect(seen.at(-1)).toBe('');
});

test('rows glide from their old places when their order changes; those that stay don’t move', async () => {
  const { rerender } = await render(<List keys={['a', 'b', 'c']} />);
  const moving = () =>
    ['a', 'b', 'c'].filter((key) => page.getByTestId(key).element().getAnimations().length > 0);
  // At the first render there are no old places to glide from.
  expect(moving()).toEqual([]);
  await rerender(<List keys={['b', 'a', 'c']} />);
  // With rows 20 pixels high, a goes from 0 to 20 and b from 20 to 0, while c stays at 40.
  expect(moving()).toEqual(['a', 'b']);
});

test('what flies is a picture of its source without names, and is gone when it has landed', async () => {
  await render(
    <div data-testid="tile" style={{ width: 40, height: 40 }}>
      <span data-testid="inner">Lease</span>
    </div>,
  );
  // Not awaited yet: the copy is put in the page before fly first waits, so it can be looked at
  // right away.
  const flight = fly(page.getByTestId('tile').element(), { x: 200, y: 100 });
  const copy = document.querySelector('.tt-flight')!;
  expect(copy.textContent).toBe('Lease');
  expect(copy.querySelector('[data-testid]')).toBeNull();
  await flight;
  expect(document.querySelector('.tt-flight')).toBeNull();
  // Without a source or a target these settle at once.
  await fly(null, { x: 0, y: 0 });
  await fly(page.getByTestId('tile').element(), null);
});
