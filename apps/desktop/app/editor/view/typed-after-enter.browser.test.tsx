/*
 * Checks where keys end up that are typed before the thing they are meant for is there: a search,
 * a dialog whose code is still loading, or the page. Keys are dispatched faster than anything is
 * drawn, code is held back by a promise that the test resolves, and `takeFrameReport` plays the
 * page telling which letters it heard itself. `Desk` leads from a search to a dialog and on to the
 * page, so that one run of keys can cross all three. What the page gets is gathered in `sent`, and
 * the keyboard should end where the last keys belong.
 */
import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { setPageBelow } from '../../core/kit/dialogs/keyboard-place.ts';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { I18nProvider } from '../../core/words/provider.tsx';
import { PickPanel } from '../find/pick-panel.tsx';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { barItems, FOLDS_ATTR, NAMED_BAR_ATTR } from '../menus/bar-items.ts';
import { runMenuItem } from '../menus/menu-item.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { returnKeyboard, useKeyboardReturn } from './keyboard-return.ts';
import { openFromPage, typeWhereItLeads } from './typed-after-enter.ts';

let frame: FrameTarget;
let sent: string[];
let endPage: () => void;

beforeEach(() => {
  sent = [];
  frame = document.body.appendChild(document.createElement('iframe')) as unknown as FrameTarget;
  // Only the values of `toolbar:action` are kept; an offer of the keyboard gets no answer here.
  frame.send = (channel, ...[what]) => {
    if (channel === 'toolbar:action') sent.push((what as { value: string }).value);
  };
  setEditorFrame(frame);
  // The call returns its own undo, which has to run after each test, as the setting would outlive
  // it.
  endPage = setPageBelow(returnKeyboard);
  frame.focus();
});
afterEach(async () => {
  // Components go first, while the frame is still set, so that whatever they do as they close
  // finds it.
  await cleanup();
  endPage();
  setEditorFrame(null);
  frame.remove();
});

/**
 * Enter hands over the `name` of the last render. Letters typed ahead must therefore be drawn
 * before their Enter arrives, or the name would be cut short.
 */
function NameDialog({ onName }: { onName(name: string): void }): ReactNode {
  const [name, setName] = useState('');
  useKeyboardReturn();
  return (
    <QuietDialog title="Name" onClose={() => {}}>
      <input
        data-autofocus=""
        aria-label="Name"
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => event.key === 'Enter' && onName(name)}
      />
    </QuietDialog>
  );
}

/** A search with one command: it opens a dialog, whose code is on its way, or acts in the page. */
function Desk({ dialog: Dialog, onName }: { dialog: typeof NameDialog | null; onName(name: string): void }) {
  // The search is open from the start. Without a dialog a pick changes nothing here, and the
  // search goes only by `onClose`.
  const [open, setOpen] = useState<'search' | 'dialog' | null>('search');
  return (
    <I18nProvider>
      {open === 'search' && (
        <PickPanel
          label="Commands"
          placeholder="Find"
          testId="panel"
          find={() => ['Command']}
          keyOf={(item) => item}
          row={(item) => item}
          empty={() => ''}
          onPick={() => Dialog && setOpen('dialog')}
          onClose={() => setOpen(null)}
        />
      )}
      {open === 'dialog' && Dialog && (
        <Dialog
          onName={(name) => {
            setOpen(null);
            onName(name);
          }}
        />
      )}
    </I18nProvider>
  );
}

/** Faster than anything is drawn. */
function type(keys: string): void {
  // A word in braces is one key, any other character is its own: ` vx{Backspace}` gives a space,
  // v, x and Backspace.
  for (const [key, name] of keys.matchAll(/\{(\w+)\}|./g)) {
    const event = new KeyboardEvent('keydown', { key: name ?? key, bubbles: true, cancelable: true });
    // The focused element is looked up anew for each key, as one key can move the keyboard. A
    // dispatched keydown writes nothing by itself, so letters that show up in a field were put
    // there by the code under test.
    document.activeElement!.dispatchEvent(event);
  }
}

test('what is typed after Enter is written in the dialog that comes, and after the next Enter in the page', async () => {
  const named: string[] = [];
  // The dialog can't be drawn until the test resolves this, however long the typing takes.
  const code = Promise.withResolvers<{ NameDialog: typeof NameDialog }>();
  const dialog = lazyNamed(() => code.promise, 'NameDialog');
  await render(<Desk dialog={dialog} onName={(name) => named.push(name)} />);
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT');
  // The letters that the page could still have heard are waited for.
  await new Promise((rest) => setTimeout(rest, 600));
  // Enter picks the command, and `Sea` follows before the dialog exists. The short wait after it
  // splits the typing, so that both parts have to be kept and joined.
  type('{Enter}Sea');
  await new Promise((rest) => setTimeout(rest, 50));
  // `Sea` and ` vx`, less the x, and `iew` give `Sea view`: Backspace has to be kept in order like
  // a letter. The second Enter confirms the name, and `so on` is left for the page.
  type(' vx{Backspace}iew{Enter}so on');
  // Until the code is there, nothing is named, and the page doesn't get ahead of the dialog.
  expect([named, sent]).toEqual([[], []]);
  code.resolve({ NameDialog });
  await expect.poll(() => named).toEqual(['Sea view']);
  // Joined, since it doesn't matter in how many pieces the letters arrive.
  await expect.poll(() => sent.join('')).toBe('so on');
  await expect.poll(() => document.activeElement).toBe(frame);
});

test('what is typed after a key that opens a dialog from a field is not written in that field', async () => {
  const code = Promise.withResolvers<{ NameDialog: typeof NameDialog }>();
  const Lazy = lazyNamed(() => code.promise, 'NameDialog');
  const named: string[] = [];
  const screen = await render(<input aria-label="Query" />);
  const query = screen.getByLabelText('Query').element() as HTMLInputElement;
  // The field has the keyboard when the dialog is asked for, so it is where the letters would land
  // if nothing held them back.
  query.focus();
  const dialog = document.body.appendChild(document.createElement('div'));
  const root = createRoot(dialog);
  onTestFinished(() => {
    root.unmount();
    dialog.remove();
  });
  typeWhereItLeads(() =>
    flushSync(() =>
      root.render(
        <I18nProvider>
          <Lazy onName={(name: string) => named.push(name)} />
        </I18nProvider>,
      ),
    ),
  );
  type('Sea');
  await new Promise((rest) => setTimeout(rest, 50));
  type('{Enter}');
  // Both are still empty: the letters are held, neither written in the old field nor lost.
  expect([query.value, named]).toEqual(['', []]);
  code.resolve({ NameDialog });
  await expect.poll(() => named).toEqual(['Sea']);
  expect(query.value).toBe('');
});

test('what is typed for a search that doesn’t come is not written in the page', async () => {
  // Fake timers let the seconds of waiting pass at once.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The promise never settles, so the search stays away for good.
  const Never = lazyNamed(() => new Promise<{ NameDialog: typeof NameDialog }>(() => {}), 'NameDialog');
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  onTestFinished(() => {
    root.unmount();
    place.remove();
  });
  openFromPage(() => root.render(<Never onName={() => {}} />));
  type('rent');
  // Neither `rent`, typed before these 4 seconds, nor the `x` after them may reach the page: both
  // were meant for the search.
  await vi.advanceTimersByTimeAsync(4000);
  type('x');
  await vi.advanceTimersByTimeAsync(100);
  expect(sent.join('')).toBe('');
});

// At 0 ms the search may still be waiting for letters that the page heard; after 600 ms that wait
// is over. The outcome has to be the same.
test.each([
  ['at once', 0],
  ['later', 600],
])('after a command that acts in the page, chosen %s, one writes there', async (_, ms) => {
  await render(<Desk dialog={null} onName={() => {}} />);
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT');
  await new Promise((rest) => setTimeout(rest, ms));
  type('{Enter}so on');
  await expect.poll(() => sent.join('')).toBe('so on');
  await expect.poll(() => document.activeElement).toBe(frame);
});

test('whoever leaves the search before its letters have come writes in the page', async () => {
  const { unmount } = await render(<Desk dialog={null} onName={() => {}} />);
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT');
  type('{Enter}so');
  await unmount();
  // The Enter was meant for the search and goes with it; only `so` is left for the page.
  await expect.poll(() => sent.join('')).toBe('so');
  await expect.poll(() => document.activeElement).toBe(frame);
});

/** Opens the search as a key in the page does. */
async function openSearch(onPick: (item: string) => void): Promise<void> {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  // Draws nothing but keeps the root, which is unmounted when the test is finished.
  const close = () => root.render(null);
  onTestFinished(() => {
    root.unmount();
    place.remove();
  });
  // Names are found by how they begin: `Ita` leaves only Italic, while an empty query leaves both,
  // with Bold first for Enter.
  const search = (
    <I18nProvider>
      <PickPanel
        label="Commands"
        placeholder="Find"
        testId="panel"
        find={(query) => ['Bold', 'Italic'].filter((name) => name.startsWith(query))}
        keyOf={(item) => item}
        row={(item) => item}
        empty={() => ''}
        onPick={onPick}
        onClose={close}
      />
    </I18nProvider>
  );
  openFromPage(() => root.render(search));
}

// `letters` is what the page heard before the search came, and goes in front of `keys`: `Ita` and
// `lic` find Italic. With no letters, Enter picks Bold, the first. With `isLeft` nothing is picked
// and the keys are written in the page. Letters with a line break are dropped whole, so `Bo` alone
// finds Bold.
test.each([
  // The page tells of its letters at once, or when others stand in the field already; these wait no longer.
  { told: { letters: 'Ita' }, after: 0, keys: 'lic{Enter}', picked: ['Italic'], written: '' },
  { told: { letters: 'Ita' }, after: 700, keys: 'lic{Enter}', picked: ['Italic'], written: '' },
  { told: { letters: '' }, after: 0, keys: '{Enter}so on', picked: ['Bold'], written: 'so on' },
  { told: { letters: '' }, after: 700, keys: '{Enter}so on', picked: ['Bold'], written: 'so on' },
  { told: { letters: '', isLeft: true }, after: 0, keys: 'so on', picked: [], written: 'so on' },
  { told: { letters: '', isLeft: true }, after: 700, keys: 'so on', picked: [], written: 'so on' },
  // What only a script can say.
  { told: { letters: 'Ita\nlic' }, after: 0, keys: 'Bo{Enter}', picked: ['Bold'], written: '' },
])('$keys follows $told, told after $after ms', async ({ told, after, keys, picked, written }) => {
  const chosen: string[] = [];
  await openSearch((item) => chosen.push(item));
  type(keys);
  await new Promise((rest) => setTimeout(rest, after));
  // However long the page takes, nothing may be picked before it has told its letters.
  expect(chosen).toEqual([]);
  takeFrameReport('doc:typed-ahead', told);
  await expect.poll(() => sent.join('')).toBe(written);
  await expect.poll(() => chosen).toEqual(picked);
  await expect.poll(() => document.activeElement).toBe(frame);
});

test('a command, a name and words that are typed before anything is drawn end up where each belongs', async () => {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  onTestFinished(() => {
    root.unmount();
    place.remove();
  });
  const code = Promise.withResolvers<{ NameDialog: typeof NameDialog }>();
  const dialog = lazyNamed(() => code.promise, 'NameDialog');
  const named: string[] = [];
  openFromPage(() => root.render(<Desk dialog={dialog} onName={(name) => named.push(name)} />));
  // `mand` completes the `Com` that the page tells of afterwards, the first Enter picks the
  // command, `Sea` and the second Enter give the name, and `so on` is for the page.
  type('mand{Enter}Sea{Enter}so on');
  takeFrameReport('doc:typed-ahead', { letters: 'Com' });
  await new Promise((rest) => setTimeout(rest, 100));
  // The missing code holds back all that follows the first Enter, the words for the page included.
  expect([named, sent]).toEqual([[], []]);
  code.resolve({ NameDialog });
  await expect.poll(() => named).toEqual(['Sea']);
  await expect.poll(() => sent.join('')).toBe('so on');
});

test('what is typed after a button that was found by its name is written where that leads', async () => {
  const bar = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => bar.remove());
  bar.innerHTML = `<div ${NAMED_BAR_ATTR}><button>Rename</button></div><input>`;
  const field = bar.querySelector('input')!;
  // The button itself gives the field the keyboard; the callbacks passed to `runMenuItem` do
  // nothing.
  bar.querySelector('button')!.onclick = () => field.focus();
  const [item] = barItems([]);
  // The frame got the keyboard before the test. Without this, the keys would be dispatched at the
  // iframe and not at the body.
  frame.blur();
  typeWhereItLeads(() => runMenuItem(item!, { act() {}, setup() {}, openTools() {} }));
  type('Sea');
  await expect.poll(() => field.value).toBe('Sea');
  expect(sent).toEqual([]);
});

test('buttons that a narrow window folds away are found by their names, too; what isn’t there is not', () => {
  const bar = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => bar.remove());
  bar.setAttribute(NAMED_BAR_ATTR, '');
  // Rename is hidden but marked as folded away, so it is found. Back is hidden without the mark
  // and is left out. More is in plain sight.
  bar.innerHTML = `<button hidden ${FOLDS_ATTR}>Rename</button><button hidden>Back</button><button>More</button>`;
  expect(barItems([]).map(({ label }) => label)).toEqual(['Rename', 'More']);
});

test.each([
  ['Linux x86_64', '/'],
  // There, Alt writes other signs.
  ['MacIntel', '÷'],
])(
  'on %s, a second search that is asked for before the first has come follows what was typed in between',
  async (platform, key) => {
    // The platform is read from a getter, so the getter is replaced, and restored at the end for
    // the tests that follow.
    const system = vi.spyOn(navigator, 'platform', 'get').mockReturnValue(platform);
    const field = document.body.appendChild(document.createElement('input'));
    // This listener knows only `/`. In the second row the key arrives as `÷`, so the field gets
    // the keyboard only if an event with `/` is made from it.
    const hear = (event: KeyboardEvent) => event.altKey && event.key === '/' && field.focus();
    addEventListener('keydown', hear);
    onTestFinished(() => {
      system.mockRestore();
      removeEventListener('keydown', hear);
      field.remove();
    });
    // The first search never comes, so `so` is still held when the second is asked for.
    typeWhereItLeads(() => {});
    type('so');
    const menus = { key, code: 'Slash', altKey: true, bubbles: true, cancelable: true };
    document.body.dispatchEvent(new KeyboardEvent('keydown', menus));
    type('Bold');
    await expect.poll(() => field.value).toBe('Bold');
    // The second search parts the letters: those before it go to the page, those after it to the
    // field.
    expect(sent.join('')).toBe('so');
  },
);

test('an Escape that is typed ahead closes a panel without a field, and what follows is written in the page', async () => {
  const panel = document.body.appendChild(document.createElement('button'));
  // The panel goes only by its own key handler, so Escape has to reach it as a key before `so on`
  // can go to the page.
  panel.onkeydown = ({ key }) => key === 'Escape' && panel.remove();
  frame.blur();
  typeWhereItLeads(() => panel.focus());
  type('{Escape}so on');
  await expect.poll(() => sent.join('')).toBe('so on');
  expect(panel.isConnected).toBe(false);
});

test('a page that nobody has asked says nothing in the fields around it, nor opens anything over them', async () => {
  const screen = await render(<input aria-label="Query" />);
  const query = screen.getByLabelText('Query').element() as HTMLInputElement;
  query.focus();
  // The keyboard is in the field and not in the page, so the callback must not even be called; if
  // it is, the test fails.
  openFromPage(() => expect.unreachable());
  // No search is waiting for letters, so this report has to be dropped.
  takeFrameReport('doc:typed-ahead', { letters: 'forged' });
  // Gives a late write or a late move of the keyboard time to show.
  await new Promise((rest) => setTimeout(rest, 50));
  expect([query.value, document.activeElement]).toEqual(['', query]);
});
