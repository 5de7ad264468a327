/*
 * Drives the rail of a document's tabs in a real browser, by mouse, keyboard and drag, and checks
 * which operations it asks for. The rail changes no tabs itself here: each operation is noted as a
 * line of text, and a test plays the document's part by rendering the rail again with other tabs.
 * What the page would tell comes in through frame reports, and what the rail tells others is read
 * from shared state such as notices and the name being typed. That state outlives a single render,
 * so tests that change it put it back or wait until it is empty.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { saidBriefly } from '../../../../../scripts/said-briefly.ts';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { typedBeside } from '../reports/typed-beside.ts';
import { flushEditorWriting } from '../reports/writing-flush.ts';
import { typeInPage } from '../view/type-in-page.ts';
import { DocumentTabsRail, type DocumentTabsRailProps } from './document-tabs-rail.tsx';
import { resizeRoom } from './rail-width.ts';

// A fixed size with room for the 900 by 600 box below, so that places on the screen do not depend
// on the machine.
beforeEach(() => page.viewport(1200, 700));
afterEach(() => cleanup());

/**
 * The dashes give the level: "One" has none, so -1 + 1 = 0, and "--Three" gives 1 + 1 = 2. The
 * levels are thus 0, 1, 2, 1, 0. As no tab has an id, each is known by its place.
 */
const TABS = ['One', '-Two', '--Three', '-Four', 'Five'].map((name) => ({
  id: '',
  title: name.replaceAll('-', ''),
  level: name.lastIndexOf('-') + 1,
}));
/**
 * The last one has no id, so it can be neither linked to nor jumped to by an anchor.
 */
const HEADINGS = [
  { id: 'a', text: 'First', level: 1 },
  { id: 'b', text: 'Second', level: 2 },
  { id: '', text: 'Nameless', level: 2 },
];

/**
 * The given props are spread last and win over the defaults. A test that passes its own tabs
 * therefore gets no change from showTabs, and one that passes its own onOp leaves done empty.
 */
async function show(props: Partial<DocumentTabsRailProps> = {}) {
  const done: string[] = [];
  // Each argument is written as JSON. An undefined one becomes an empty place between two spaces,
  // and is trimmed away at the end: delete, 4, undefined reads "delete" 4.
  const note = (...args: unknown[]) =>
    void done.push(
      args
        .map((arg) => JSON.stringify(arg))
        .join(' ')
        .trimEnd(),
    );
  const rail = (tabs: DocumentTabsRailProps['tabs']) => (
    <div style={{ display: 'flex', width: 900, height: 600 }}>
      <DocumentTabsRail
        tabs={tabs}
        headings={HEADINGS}
        active={0}
        isSheet={false}
        canEdit
        isFinding={false}
        onFind={() => {}}
        onOp={note}
        onGoToAnchor={(id) => note('anchor', id)}
        onHide={() => {}}
        onUndo={() => {}}
        {...props}
      />
    </div>
  );
  const screen = await render(rail(TABS));
  return { screen, done, showTabs: (tabs: typeof TABS) => screen.rerender(rail(tabs)) };
}

// The sub-tab is asked for at One, place 0, but lands at place 4, behind Four and before Five. The
// name has to go to that place.
test('a new sub-tab is named where it lands: behind the others; Enter leads back to the text', async () => {
  const { screen, done, showTabs } = await show();
  await screen.getByRole('button', { name: 'More for One' }).click();
  await page.getByRole('menuitem', { name: 'Add a sub-tab' }).click();
  expect(done).toEqual(['"subtab" 0 {"title":"Tab 6","hint":"Start writing"}']);
  // The document's answer: until this render the new tab has no row, and so no field for its name.
  await showTabs([...TABS.slice(0, 4), { id: '', title: 'Tab 6', level: 1 }, TABS[4]!]);
  await expect.element(screen.getByLabelText('Name of the tab')).toHaveFocus();
  await userEvent.keyboard('Notes{Enter}');
  expect(done.slice(1)).toEqual(['"rename" 4 "Notes"', '"focus-writing" 4']);
  await screen.getByRole('button', { name: 'Five', exact: true }).dblClick();
  await userEvent.keyboard('Other{Escape}');
  // Still the one rename from before: Escape gives up "Other" without an operation.
  expect(done.filter((op) => op.startsWith('"rename"'))).toHaveLength(1);
});

// A flush sends the name so far and leaves the field open, so "Not" goes first and "Notes" follows
// with Enter.
test('a name goes along when the page is left before Enter, and can be written on', async () => {
  const { screen, done } = await show();
  await screen.getByRole('button', { name: 'Five', exact: true }).dblClick();
  void flushEditorWriting(() => {});
  await userEvent.keyboard('Not');
  void flushEditorWriting(() => {});
  await userEvent.keyboard('es{Enter}');
  // The first two entries are left out: a double click is also two clicks, and each shows the tab.
  expect(done.slice(2)).toEqual(['"rename" 4 "Not"', '"rename" 4 "Notes"', '"focus-writing" 4']);
  await screen.getByRole('button', { name: 'Five', exact: true }).dblClick();
  await userEvent.keyboard('Other');
  void flushEditorWriting(() => {});
  await userEvent.keyboard('{Escape}');
  // Escape after a flush has something to take back: "Other" was already sent, so the old name is
  // sent after it. That is "Five", since the tabs were not rendered anew with another name. The
  // slice skips "Not" and "Notes".
  expect(done.filter((op) => op.startsWith('"rename"')).slice(2)).toEqual([
    '"rename" 4 "Other"',
    '"rename" 4 "Five"',
  ]);
});

// The name being typed is held in typedBeside with the id of its tab, which is why this tab is
// given one.
test('a name that is being typed is known to the shell until it is given up, should the window close', async () => {
  const { screen } = await show({ tabs: [{ id: 't1', title: 'One', level: 0 }] });
  await screen.getByRole('button', { name: 'One', exact: true }).dblClick();
  await userEvent.keyboard('Costs');
  expect(typedBeside.get()).toEqual({ as: 'name', id: 't1', text: 'Costs' });
  await userEvent.keyboard('{Escape}');
  expect(typedBeside.get()).toBeNull();
  await screen.getByRole('button', { name: 'One', exact: true }).dblClick();
  await userEvent.keyboard('Sums');
  // The page is left: nothing of it may come into the next one.
  await screen.unmount();
  await expect.poll(() => typedBeside.get()).toBeNull();
});

// The keys are kept while the tab is on its way, Backspace included: "Plan C" becomes "Plan B",
// and the field opens with it, so that "is" makes "Plan Bis".
test('what is typed before a new tab is there is its name', async () => {
  const { screen, done, showTabs } = await show();
  await screen.getByTestId('add-tab').click();
  await userEvent.keyboard('Plan C{Backspace}B');
  await showTabs([...TABS, { id: '', title: 'Tab 6', level: 0 }]);
  await expect.element(screen.getByLabelText('Name of the tab')).toHaveFocus();
  await userEvent.keyboard('is{Enter}');
  expect(done.slice(1)).toEqual(['"rename" 5 "Plan Bis"', '"focus-writing" 5']);
});

// Enter splits what is typed: "Costs" becomes the name, and "Rent" has to reach the page although
// neither the tab nor its text was there yet.
test('an Enter before a new tab is there ends its name, and what follows is written in its page', async () => {
  // Stands in for the page: it collects the text sent to it, and answers an offer of the keyboard
  // at once by reporting that it is wanted.
  const frame = document.body.appendChild(document.createElement('iframe')) as unknown as FrameTarget;
  const written: unknown[] = [];
  frame.send = (channel, ...[what]) => {
    if (channel === 'toolbar:action') written.push((what as { value: string }).value);
    if (channel === 'keyboard:offered') takeFrameReport('keyboard:wanted', what);
  };
  setEditorFrame(frame);
  // The frame is set for the whole module, so later tests would write into this one if it stayed.
  onTestFinished(() => {
    setEditorFrame(null);
    frame.remove();
  });
  const done: string[] = [];
  const { screen, showTabs } = await show({
    // Replaces the usual note. Writing in the page begins when the rail asks for it, as the editor
    // would do.
    onOp(kind, _, value) {
      done.push(`${kind} ${value}`);
      if (kind === 'focus-writing') typeInPage();
    },
  });
  await screen.getByTestId('add-tab').click();
  await userEvent.keyboard('Costs{Enter}Rent');
  await showTabs([...TABS, { id: '', title: 'Tab 6', level: 0 }]);
  // Joined, since the letters may arrive in one piece or in several.
  await expect.poll(() => written.join('')).toBe('Rent');
  expect(done.slice(1)).toEqual(['rename Costs', 'focus-writing undefined']);
  await expect.poll(() => document.activeElement).toBe(frame);
});

test('who goes on to write in a new tab at once does not name it', async () => {
  const { screen, showTabs } = await show();
  const elsewhere = document.body.appendChild(document.createElement('input'));
  // Gives the number of name fields once the new tab is there, and takes the tab away again so
  // that the next round also starts with five.
  const add = async (then: () => void) => {
    await screen.getByTestId('add-tab').click();
    then();
    await showTabs([...TABS, { id: '', title: 'Tab 6', level: 0 }]);
    const field = screen.getByLabelText('Name of the tab').elements().length;
    await showTabs(TABS);
    return field;
  };
  // The second round shows that the field does open when the focus stays, so the 0 of the first is
  // due to the focus elsewhere.
  expect(await add(() => elsewhere.focus())).toBe(0);
  expect(await add(() => {})).toBe(1);
  elsewhere.remove();
});

// Enter on a focused button makes a click too, yet only the press of the mouse may hand the
// keyboard to the cells.
test('whoever presses the tab of a sheet types in its cells; by key, one stays among the tabs', async () => {
  const { screen, done } = await show({ isSheet: true });
  const tab = screen.getByRole('button', { name: 'Five', exact: true });
  await tab.click();
  // Emptied while it is read, so that the next check sees the key alone.
  expect(done.splice(0)).toEqual(['"goto" 4', '"focus-writing" 4']);
  (tab.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect(done).toEqual(['"goto" 4']);
});

// The keyboard goes to place 0, the tab that is shown, and not to the place of the deleted one.
// The tabs are not rendered anew, so Five is still there for the second half.
test('whoever deletes the tab of a sheet by its menu types in the one that is shown; by key, one stays among the tabs', async () => {
  const { screen, done } = await show({ isSheet: true });
  await screen.getByRole('button', { name: 'More for Five' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  expect(done.splice(0)).toEqual(['"delete" 4', '"focus-writing" 0']);
  // The tab that is shown takes the keyboard once the deleted one is gone.
  const shown = screen.getByRole('button', { name: 'One', exact: true });
  // Waited for, as a focus that comes late would take the keyboard from Five before Delete is
  // pressed.
  await expect.element(shown).toHaveFocus();
  (screen.getByRole('button', { name: 'Five', exact: true }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Delete}');
  expect(done).toEqual(['"delete" 4']);
});

// The tabs stay as they are after each key, so all places are counted in the same list.
test('tabs move among their like, fold, and go with a question when they have sub-tabs', async () => {
  const { screen, done } = await show();
  const press = async (name: string, keys: string) => {
    (screen.getByRole('button', { name, exact: true }).element() as HTMLElement).focus();
    await userEvent.keyboard(keys);
  };
  await press('Two', '{Alt>}{ArrowDown}{/Alt}');
  await press('Four', '{Alt>}{ArrowUp}{/Alt}');
  await press('Five', '{Alt>}{ArrowUp}{/Alt}');
  await press('Five', '{Alt>}{ArrowDown}{/Alt}');
  await press('Five', '{Delete}');
  // Two goes to 4, behind Four, its next neighbour of level 1. Four goes up to 1, past Three,
  // which lies deeper. Five goes to 0, before One and all its sub-tabs. Five has no neighbour
  // below, so the fourth press adds nothing.
  expect(done).toEqual(['"move" 1 4', '"move" 3 1', '"move" 4 0', '"delete" 4']);
  await screen.getByRole('button', { name: 'Fold Two' }).click();
  expect(screen.getByRole('button', { name: 'Three', exact: true }).elements()).toHaveLength(0);
});

// The mark and the operation have to agree, so each drag gives both: the row that is marked with
// its side, then the move.
test('a dragged tab lands before or behind another one, and never between that and its sub-tabs', async () => {
  const { screen, done } = await show();
  const row = (name: string) =>
    screen.getByRole('button', { name, exact: true }).element().closest('.tr-tab') as HTMLElement;
  const drag = async (name: string, over: string, half: 'upper' | 'lower') => {
    // One for the whole drag, as the three events of a real one share theirs.
    const dataTransfer = new DataTransfer();
    const { top, height } = row(over).getBoundingClientRect();
    // A quarter or three quarters of the way down, well clear of the middle where the side
    // changes.
    const clientY = top + height * (half === 'upper' ? 0.25 : 0.75);
    const send = (type: string, to: HTMLElement) =>
      to.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, clientY }));
    send('dragstart', row(name));
    send('dragover', row(over));
    // The mark is drawn in a later render. It is read before the drop, which takes it away.
    await vi.waitFor(() => expect(screen.container.querySelector('[data-drop]')).not.toBeNull());
    const side = screen.container.querySelector<HTMLElement>('[data-drop]')!;
    done.push(`${side.dataset.drop} ${side.querySelector('.tr-name')!.textContent}`);
    send('drop', row(over));
    await vi.waitFor(() => expect(screen.container.querySelector('[data-drop]')).toBeNull());
    return done.splice(0);
  };
  expect(await drag('Five', 'One', 'upper')).toEqual(['before One', '"move" 4 0']);
  // Five has level 0, so from place 2 it passes Three and Four, which lie deeper, and lands at 4,
  // its own place.
  expect(await drag('Five', 'Three', 'upper')).toEqual(['before Five', '"move" 4 4']);
  // The lower half of Two means place 2. There stands Three, a sub-tab of Two, so Four goes on to
  // 3.
  expect(await drag('Four', 'Two', 'lower')).toEqual(['before Four', '"move" 3 3']);
  // Place 5 is the end of the list. With no row behind it to mark, the last one is marked on its
  // lower side.
  expect(await drag('Two', 'Five', 'lower')).toEqual(['after Five', '"move" 1 5']);
});

// Needs ids: by place alone, the menu could not follow its tab.
test('a menu belongs to its tab, wherever others move it, and closes when they delete it', async () => {
  const { screen, done, showTabs } = await show();
  const named = TABS.map((tab) => ({ ...tab, id: tab.title }));
  await showTabs(named);
  const openMenu = () => screen.getByRole('button', { name: 'More for Five' }).click();
  await openMenu();
  await showTabs(named.slice(1));
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  // Five has moved from place 4 to 3 while its menu was open. The two spaces are the empty value
  // before the id.
  expect(done).toEqual(['"delete" 3  "Five"']);
  await openMenu();
  await showTabs(named.slice(0, 4));
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
});

// A deletion is itself reported as an operation and an undo step. These two must not end its own
// offer; the text edit after them does.
test('the offer to bring a deleted tab back goes with the next edit', async () => {
  const { screen } = await show();
  await screen.getByRole('button', { name: 'More for Five' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  const offers = () => currentNotices().toasts.filter(({ message }) => message.includes('Five'));
  await vi.waitFor(() => expect(offers()).toHaveLength(1));
  takeFrameReport('operation', { type: 'elementDelete' });
  takeFrameReport('undo-state', { lastOp: 'push' });
  expect(offers()).toHaveLength(1);
  takeFrameReport('operation', { type: 'textEdit' });
  expect(offers()).toHaveLength(0);
});

// Three, at place 2, is hidden once One is folded. One takes the mark, but the headings stay those
// of the tab that is shown.
test('a folded tab is marked in the place of the one in it that is shown', async () => {
  const { screen } = await show({ active: 2 });
  const marked = () => screen.container.querySelector('[data-active]')?.textContent;
  expect(marked()).toContain('Three');
  await screen.getByRole('button', { name: 'Fold One' }).click();
  await vi.waitFor(() => expect(marked()).toContain('One'));
  await expect.element(screen.getByRole('button', { name: 'First', exact: true })).toBeInTheDocument();
});

// The second report still names "a", as a page does on its way to "b". It must not move the mark
// back.
test('a chosen heading stays the one being read while the page scrolls to it', async () => {
  const { screen, done } = await show();
  takeFrameReport('doc:reading', { id: 'a' });
  const first = screen.getByRole('button', { name: 'First', exact: true });
  await expect.element(first).toHaveAttribute('aria-current', 'location');
  // The page tells it while it scrolls, and not only when a busy machine is done with the press.
  (screen.getByRole('button', { name: 'Second', exact: true }).element() as HTMLElement).click();
  takeFrameReport('doc:reading', { id: 'a' });
  await expect.element(first).not.toHaveAttribute('aria-current');
  await screen.getByRole('button', { name: 'Nameless', exact: true }).click();
  // Nameless has no id to jump to, so it leads to its tab only.
  expect(done).toEqual(['"goto" 0', '"anchor" "b"', '"goto" 0']);
});

// The first half lets the clipboard take the link, the second lets it refuse; then the link stands
// in a question to be copied by hand.
test('a link to a section leaves the query out; a clipboard that refuses leads to a question', async () => {
  const written: string[] = [];
  const write = vi
    .spyOn(navigator.clipboard, 'writeText')
    .mockImplementation(async (text) => void written.push(text));
  const { screen } = await show();
  // The name of the button changes once it is pressed, so both are allowed for.
  const copy = screen.getByRole('button', { name: /^(?:Copy link to section|Link copied): Second$/ });
  await saidBriefly(expect.element(copy).toHaveAccessibleName('Link copied: Second'), () => copy.click());
  const link = `${location.origin}${location.pathname}#b`;
  expect(written).toEqual([link]);
  write.mockRejectedValue(new Error('refused'));
  // Its sign goes at any moment, and would take a press on it along.
  const { left, top, width, height } = copy.element().getBoundingClientRect();
  expect(document.elementFromPoint(left + width / 2, top + height / 2)).toBe(copy.element());
  await copy.click();
  await vi.waitFor(() => expect(currentNotices().questions[0]?.text?.defaultValue).toBe(link));
  // Answered, so that the question does not stay open for the next test.
  currentNotices().questions[0]!.answer(null);
  write.mockRestore();
});

// Turning the direction of the parent puts the rail on its other side, and the room must come out
// the same. Without a rail there is nothing to measure, and a fixed 420 is given.
test('the rail leaves room for the page, from whichever side it begins', async () => {
  const { screen } = await show();
  const rail = screen.getByTestId('doc-tabs-rail').element() as HTMLElement;
  expect(resizeRoom(rail)).toBe(480);
  rail.parentElement!.dir = 'rtl';
  expect(resizeRoom(rail)).toBe(480);
  expect(resizeRoom(null)).toBe(420);
});
