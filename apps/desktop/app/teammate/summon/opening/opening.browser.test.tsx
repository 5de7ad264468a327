/*
 * Drives the summon panel in a browser with keys, presses, window events and a changed address,
 * and checks what the person would see. `show` mounts the layer beside an ordinary button and a
 * rival listener for the same key; the tests for early typing, the page and the phone render trees
 * of their own. The tests of the desktop bridge and the glass render no component and call
 * homeFiles and glassCss directly. Timers, address and bridge belong to the whole browser page, so
 * they are put back after each test.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { OPEN_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { scriptedMine } from '../scripted/scripted-mine.ts';
import { glassCss } from './glass.ts';
import { homeFiles } from './home-files.ts';
import { HomeDoor, HomePage } from './home-page.tsx';
import { SummonLayer } from './summon-layer.tsx';
import { useSummonAhead } from './use-in-window-summon.ts';

afterEach(() => {
  vi.useRealTimers();
  history.replaceState(null, '', location.pathname);
  delete window.lxTeammateSummon;
});

const input = page.getByTestId('summon-input');

async function show() {
  const scripted = scriptedMine();
  // The program's own search has the same key.
  const search = ({ key, shiftKey, defaultPrevented }: KeyboardEvent): void => {
    // Takes the focus away on a Ctrl+K that nobody has prevented by then. Text typed next would
    // miss the panel, so the tests also prove that the panel claims the key first.
    if (key === 'k' && !shiftKey && !defaultPrevented) (document.activeElement as HTMLElement).blur();
  };
  window.addEventListener('keydown', search);
  onTestFinished(() => window.removeEventListener('keydown', search));
  await render(
    <div style={{ height: 600, position: 'relative' }}>
      <button type="button">Elsewhere</button>
      <SummonLayer host={scripted.host} />
    </div>,
  );
  return scripted;
}

function Coming() {
  useSummonAhead();
  return <input aria-label="The search above" />;
}

/**
 * The event has to bubble, since React listens at its root and not on the scrim. Closing this way
 * isn't Escape, so the text is kept.
 */
const shut = () =>
  document.querySelector('.sm-scrim')!.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));

test('it opens by its key alone, and comes back as it was left, unless it was left by Escape or for long', async () => {
  // The memory compares Date.now with a deadline and also sets a timer, so both must be faked to
  // move together.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  await show();
  const elsewhere = page.getByRole('button', { name: 'Elsewhere' });
  await elsewhere.click();
  // With Shift the key isn't the panel's.
  await userEvent.keyboard('{Control>}{Shift>}k{/Shift}{/Control}');
  await expect.element(input).not.toBeInTheDocument();
  await userEvent.keyboard('{Control>}k{/Control}lease');
  await expect.element(input).toHaveValue('lease');

  shut();
  // Hidden but still mounted: the memory keeps a panel that has text on it.
  await expect.element(input).not.toBeVisible();
  await expect.element(elsewhere).toHaveFocus();
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(input).toHaveValue('lease');
  await expect.element(input).toHaveFocus();

  shut();
  await expect.element(input).not.toBeVisible();
  // One second more than the two minutes of KEEP_MS, so the timer drops the memory and the panel
  // is unmounted.
  vi.advanceTimersByTime(121_000);
  await expect.element(input).not.toBeInTheDocument();
  // Escape drops the memory at once, so the panel goes without any time passing, and "offer" isn't
  // there at the next opening.
  await userEvent.keyboard('{Control>}k{/Control}offer{Escape}{Escape}');
  await expect.element(input).not.toBeInTheDocument();
  await userEvent.keyboard('{Control>}k{/Control}');
  await expect.element(input).toHaveValue('');
});

test('its key works while the screen is still coming, and what is typed then is for it', async () => {
  const { host } = scriptedMine();
  const above = page.getByRole('textbox', { name: 'The search above' });
  const screen = await render(<Coming />);
  await above.click();
  // "a" lands in the field above. After the key, "leasr" less its last letter is "leas", and "e"
  // makes it "lease", all held until the panel comes.
  await userEvent.keyboard('a{Control>}k{/Control}leasr{Backspace}e');
  await expect.element(above).toHaveValue('a');
  // The layer takes the place of Coming and opens with the held text; typing then goes on in the
  // panel.
  await screen.rerender(<SummonLayer host={host} />);
  await expect.element(input).toHaveValue('lease');
  await userEvent.keyboard(' of');
  await expect.element(input).toHaveValue('lease of');
  await screen.unmount();

  // Whoever presses somewhere writes there.
  const again = await render(<Coming />);
  await userEvent.keyboard('{Control>}k{/Control}');
  // A press elsewhere calls off the waiting opening, so "b" stays in this field and the layer
  // comes up closed.
  await above.click();
  await userEvent.keyboard('b');
  await expect.element(above).toHaveValue('b');
  await again.rerender(<SummonLayer host={host} />);
  await expect.element(input).not.toBeInTheDocument();
});

test('an address opens it once, and other parts of the app with a text', async () => {
  history.replaceState({ kept: true }, '', '?summon=1&t=self#here');
  await show();
  await expect.element(input).toBeVisible();
  // Only `summon` is taken out of the address. The other parameter, the hash and the history state
  // must survive.
  expect(location.search + location.hash).toBe('?t=self#here');
  expect(history.state).toEqual({ kept: true });
  await userEvent.keyboard('{Escape}');
  // The emoji takes two UTF-16 units, the 200th and 201st. A cut after 200 would leave half of it,
  // so the expected text ends before it.
  sendWindowEvent(OPEN_EVENT, { text: `${'a'.repeat(199)}😀 and more` });
  await expect.element(input).toHaveValue('a'.repeat(199));
});

test('as a page it gives way to the thread that is pressed', async () => {
  const { host } = scriptedMine();
  await page.viewport(1000, 700);
  await render(
    <div className="tm">
      <aside className="tt-side">
        <button type="button">Ben</button>
        <HomeDoor />
      </aside>
      <main className="tt-thread">Ben’s thread</main>
      <HomePage host={host} />
    </div>,
  );
  const thread = page.getByText('Ben’s thread');
  await page.getByTestId('summon-home-entry').click();
  await expect.element(input).toHaveFocus();
  // The thread is still rendered here, so it is hidden by style and not removed.
  await expect.element(thread).not.toBeVisible();
  await page.getByRole('complementary').getByRole('button', { name: 'Ben' }).click();
  await expect.element(thread).toBeVisible();
  await expect.element(input).not.toBeInTheDocument();
});

test('a desktop’s files are dragged and handed on without anybody’s name', async () => {
  expect(homeFiles()).toBeNull();
  const handed: unknown[] = [];
  // Does nothing until onResume subscribes and `onEvent` puts the real listener in its place.
  let tell = (_event: unknown) => {};
  window.lxTeammateSummon = {
    dragOut: async () => 'copy',
    share: {
      services: async () => ['mail'],
      handOff: async (what) => {
        handed.push(what);
        return { ok: true };
      },
      contacts: {
        // The bridge itself would give names. The answers "unavailable" and an empty list below
        // can therefore come only from mainWindowShare.
        status: async () => 'granted',
        find: async () => [{ id: 'x', name: 'Ben' }],
        decline: async () => {},
      },
      memory: async () => ({ ben: 'x' }),
      remember: async () => {},
    },
    onEvent: (hear) => {
      tell = hear;
      return () => {};
    },
  };
  const files = homeFiles()!;
  expect(await files.dragOut('lease')).toBe('copied');
  await files.share!.handOff({ via: 'mail', refs: ['lease'], to: 'x', subject: 'Lease' });
  // `to` is gone, because handOff passes on nothing but via, refs and subject.
  expect(handed).toEqual([{ via: 'mail', refs: ['lease'], subject: 'Lease' }]);
  expect([await files.share!.contacts.status(), await files.share!.contacts.find('Ben')]).toEqual([
    'unavailable',
    [],
  ]);
  const steps: number[] = [];
  files.onResume((index) => steps.push(index));
  // Only 2 gets through: -1 is negative, 1.5 isn't whole and '3' is a string. The event after
  // these has a good index but the wrong type.
  for (const index of [2, -1, 1.5, '3']) tell({ type: 'viewer-step', index });
  tell({ type: 'other', index: 4 });
  expect(steps).toEqual([2]);
});

// The first case has no theme, so the system decides; it is light only in a browser that doesn't
// prefer dark.
test.each([
  [{}, 'light', 'opaque'],
  [{ theme: 'dark' }, 'dark', 'opaque'],
  [{ theme: 'dark', glass: 'native' }, 'dark', 'clear'],
  [{ theme: 'light', glass: 'native' }, 'light', 'clear'],
  [{ theme: 'dark', glass: 'native', transparency: 'reduce' }, 'dark', 'opaque'],
])('a theme of its own: %o is %s and %s', async (attributes, scheme, ground) => {
  const style = document.head.appendChild(document.createElement('style'));
  style.textContent = glassCss('.own');
  const root = document.body.appendChild(document.createElement('div'));
  root.className = 'own';
  Object.assign(root.dataset, attributes);
  const values = getComputedStyle(root);
  expect(values.getPropertyValue('--sm-scheme')).toBe(scheme);
  // A custom property keeps its color-mix text, so the word "transparent" shows that the ground
  // lets something through. In the last case the solid rule wins by `!important` but sets no
  // scheme, which stays dark.
  expect(values.getPropertyValue('--sm-ground').includes('transparent')).toBe(ground === 'clear');
  root.remove();
  style.remove();
});

test('on a phone it takes the whole screen, with a way back and a button to close it', async () => {
  await page.viewport(360, 640);
  onTestFinished(() => page.viewport(414, 896));
  const { host } = scriptedMine();
  const back: (() => void)[] = [];
  const left = vi.fn();
  // Stands in for the screen's Back handling: it keeps the callback and returns `left`, which the
  // layer's effect uses as its cleanup.
  const over = (onBack: () => void) => {
    back.push(onBack);
    return left;
  };
  // Without `mine`, since the layer calls `over` only on a narrow screen whose host has no files
  // of its own.
  await render(<SummonLayer host={{ ...host, mine: undefined }} over={over} />);
  sendWindowEvent(OPEN_EVENT);
  await expect.element(input).toBeVisible();
  await expect.poll(() => back.length).toBe(1);
  back[0]!();
  await expect.element(input).not.toBeInTheDocument();
  sendWindowEvent(OPEN_EVENT);
  await expect.element(input).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(input).not.toBeInTheDocument();
  // Once for each opening: both Back and the Close button end the effect, which runs its cleanup.
  expect(left).toHaveBeenCalledTimes(2);
});
