/*
 * Follows speaker notes from the keyboard to the deck, first with the field alone and then inside
 * the whole motion panel. In the first group `open` types into the field, and new `notes` props
 * play the deck's answer or a colleague's change. In the second group made-up 'deck:motion'
 * reports move the stage, while the parsed page supplies the words. Two shared places are looked
 * at from outside: `typedBeside`, which holds words that the deck doesn't have yet, and the
 * writing flush, which stands for a save.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { DeckMotionReport } from '#shared/motion/deck-motion.ts';
import { parseDeck } from '../deck/parsed-deck.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { typedBeside } from '../reports/typed-beside.ts';
import { flushEditorWriting } from '../reports/writing-flush.ts';
import { MotionNotes } from './motion-notes.tsx';
import { MotionPanel } from './motion-panel.tsx';

/**
 * Leaves the field focused, with words typed but not yet handed over. The tests then choose what
 * happens first: closing, saving, a pause or a change from outside.
 */
async function open(notes = 'Breathe.') {
  const onWrite = vi.fn<(text: string) => void>();
  const { getByRole, rerender, unmount } = await render(
    <MotionNotes notes={notes} slideId="b" onWrite={onWrite} />,
  );
  const field = getByRole('textbox');
  await userEvent.click(field);
  const { value } = field.element() as HTMLTextAreaElement;
  // The new words must go to the end, wherever the click has put the caret.
  (field.element() as HTMLTextAreaElement).setSelectionRange(value.length, value.length);
  // At once: on a busy machine there would be a pause between two keys, and half of it would be taken over.
  document.execCommand('insertText', false, ' Then ask.');
  const show = (next: string) => rerender(<MotionNotes notes={next} slideId="b" onWrite={onWrite} />);
  return { onWrite, unmount, show, field };
}

it('hands over notes that were typed a moment ago when the panel closes, and when the page is saved', async () => {
  const closed = await open();
  // Nothing has been written up to here; the field's own cleanup has to hand the words over.
  await closed.unmount();
  expect(closed.onWrite.mock.calls).toEqual([['Breathe. Then ask.']]);

  const saved = await open();
  // The field stays mounted this time, so the write can't come from its cleanup.
  void flushEditorWriting(() => {});
  expect(saved.onWrite.mock.calls).toEqual([['Breathe. Then ask.']]);
});

it('tells what the slide doesn’t have yet, for as long as that is so', async () => {
  const { show } = await open();
  expect(typedBeside.get()).toEqual({ as: 'notes', id: 'b', text: 'Breathe. Then ask.' });
  // The deck's answer equals what was typed, which ends the entry beside the page.
  await show('Breathe. Then ask.');
  expect(typedBeside.get()).toBeNull();
});

it('leaves alone what a colleague made of the notes since', async () => {
  const { onWrite, show, unmount, field } = await open();
  // Waits for the write that follows a pause in typing; nothing is flushed here.
  await expect.poll(() => onWrite.mock.calls.length).toBe(1);
  // First the person's own text comes back and counts as taken. Only after that can a different
  // text be known as somebody else's, and it replaces what was typed although the field still has
  // the focus.
  await show('Breathe. Then ask.');
  await show('Breathe. Then ask twice.');
  await expect.element(field).toHaveValue('Breathe. Then ask twice.');
  await unmount();
  // Still the one write from the pause: closing must not send the older words over the
  // colleague's.
  expect(onWrite).toHaveBeenCalledTimes(1);
});

it('holds nothing against a colleague once the person has taken back what they typed', async () => {
  const { onWrite, show, unmount } = await open();
  // ' Then ask.' has ten characters, so the field is back at 'Breathe.'.
  for (let letter = 0; letter < 10; letter++) document.execCommand('delete');
  // The flush finds the typed text equal to the notes, so it drops the claim on them instead of
  // writing. If the claim stayed, closing would put 'Breathe.' over the colleague's 'Breathe
  // twice.'.
  void flushEditorWriting(() => {});
  expect(typedBeside.get()).toBeNull();
  await show('Breathe twice.');
  await unmount();
  expect(onWrite).not.toHaveBeenCalled();
});

it('shows the notes of the slide on stage, also while the page’s text has one more above it', async () => {
  // In the page's text 'b' is the second slide, while the deck below reports it at index 0. Going
  // by index would find the new slide, which has no notes.
  const { slides } = parseDeck(
    '<section data-lumivex-slide data-lumivex-ele-id="new"></section><section data-lumivex-slide data-lumivex-ele-id="b"><p data-lumivex-notes>Breathe.</p></section>',
  );
  const { getByLabelText } = await render(<MotionPanel slides={slides} canEdit onClose={() => {}} />);
  const shown: DeckMotionReport = {
    present: true,
    slideIndex: 0,
    slideId: 'b',
    slideCount: 1,
    slideIds: ['b'],
    playable: false,
    transition: null,
    othersDiffer: false,
    items: [],
    selected: [],
    justAdded: null,
  };
  takeFrameReport('deck:motion', shown);
  await expect.element(getByLabelText('Speaker notes')).toHaveValue('Breathe.');
});

it('gives whoever asks for the speaker notes the keyboard there, and leaves it where it is afterwards', async () => {
  const { slides } = parseDeck('<section data-lumivex-slide></section><section data-lumivex-slide></section>');
  const panel = (notesAsked: number) => (
    <MotionPanel slides={slides} canEdit notesAsked={notesAsked} onClose={() => {}} />
  );
  // The notes are asked for before the deck has reported any slide, so the wish has to wait for
  // the field.
  const { getByLabelText, rerender } = await render(panel(1));
  const stands = (slideIndex: number) =>
    takeFrameReport('deck:motion', {
      present: true,
      slideIndex,
      slideId: ['a', 'b'][slideIndex]!,
      slideCount: 2,
      slideIds: ['a', 'b'],
      playable: false,
      transition: null,
      othersDiffer: false,
      items: [],
      selected: [],
      justAdded: null,
    });
  stands(0);
  await expect.element(getByLabelText('Speaker notes')).toHaveFocus();
  const transition = getByLabelText('How this slide comes in');
  await userEvent.click(transition);
  stands(1);
  // The same number is no new request, so the slide's change must leave the focus on the
  // transition; 2 asks afresh.
  await rerender(panel(1));
  await expect.element(transition).toHaveFocus();
  await rerender(panel(2));
  await expect.element(getByLabelText('Speaker notes')).toHaveFocus();
});

it('takes words for the slide that was pressed a moment ago, before and after the deck has gone there', async () => {
  // These slides carry no ids of their own, so here the index has to lead to the right one.
  const { slides } = parseDeck(
    ['a', 'b', 'c']
      .map((id) => `<section data-lumivex-slide><p data-lumivex-notes>Of ${id}.</p></section>`)
      .join(''),
  );
  const panel = (index?: number) => (
    <MotionPanel slides={slides} chosen={index === undefined ? null : { index }} canEdit onClose={() => {}} />
  );
  const { getByLabelText, rerender } = await render(panel());
  const field = getByLabelText('Speaker notes');
  const stands = (slideIndex: number) =>
    takeFrameReport('deck:motion', {
      present: true,
      slideIndex,
      slideId: ['a', 'b', 'c'][slideIndex]!,
      slideCount: 3,
      slideIds: ['a', 'b', 'c'],
      playable: false,
      transition: null,
      othersDiffer: false,
      items: [],
      selected: [],
      justAdded: null,
    });
  stands(0);
  await expect.element(field).toHaveValue('Of a.');

  // The deck still reports 'a', yet the field must already be that of 'b'.
  await rerender(panel(1));
  await userEvent.click(field);
  await userEvent.keyboard('{Control>}{End}{/Control} Now');
  // The deck arrives between two bursts of typing. The field has to stay the same one, with its
  // focus and its ' Now', or ' then' would be lost.
  stands(1);
  await userEvent.keyboard(' then');
  await expect.element(field).toHaveValue('Of b. Now then');
  expect(typedBeside.get()).toEqual({ as: 'notes', id: 'b', text: 'Of b. Now then' });

  // The deck goes on by itself, as when somebody turns its pages.
  stands(2);
  // The press on the second slide is still passed in, but the deck has been there since, so its
  // report leads again.
  await expect.element(field).toHaveValue('Of c.');
});
