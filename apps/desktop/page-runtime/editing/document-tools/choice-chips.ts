/**
 * Chips that hold one of a few words: a state, a priority. A press offers the words, and lets the person change which
 * there are.
 *
 *   <span data-lx-chip="choice" data-lx-options="Open|Done" data-lx-value="Open" data-lx-tone="0">Open</span>
 */
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { h, tkButton, tkIcon } from '../../core/tool-kit/tool-elements.ts';
import { tkField } from '../../core/tool-kit/tool-fields.ts';
import { openToolPopover, type ToolPopover } from '../../core/tool-kit/tool-popover.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { placeAtText } from './card-place.ts';

const OPTIONS_ATTR = 'data-lx-options';
/**
 * Holds the chosen word itself, not its position, so a changed list of options has to be matched
 * against it again.
 */
const VALUE_ATTR = 'data-lx-value';
const TONE_ATTR = 'data-lx-tone';

/** The colours of chips come round again after so many options. */
export const CHIP_TONES = 6;
/**
 * Lines past this number are dropped without a message.
 */
const MOST_OPTIONS = 12;

/**
 * One capturing listener on the document also serves chips that are put in later. Read-only is
 * asked about last, so a click that hits no chip never gets that far.
 */
export function armChoiceChips(): void {
  document.addEventListener(
    'click',
    (event) => {
      const chip = elementOf(event.target)?.closest<HTMLElement>(`[${OPTIONS_ATTR}]`);
      if (chip && !isOverlayElement(chip) && !blockedByReadOnly()) openChipCard(chip);
    },
    true,
  );
}

/** A new chip for the state of something; a press on it leads to other words. */
export function newChoiceChip(): HTMLElement {
  const chip = document.createElement('span');
  const states = readOptions(tr('toolDialogs.chip.states'));
  chip.setAttribute('data-lx-chip', 'choice');
  chip.setAttribute(OPTIONS_ATTR, states.join('|'));
  // The first state is the chosen one, so the translated text must have at least one line that
  // isn't blank. The chip is not in the page yet: putting it there and recording that is up to the
  // caller.
  show(chip, states, states[0]!);
  return chip;
}

/** The options that a text gives, one on each line. */
export function readOptions(text: string): string[] {
  // "|" separates the options in the attribute, so one typed inside an option has to go: "A|B"
  // becomes "A/B" and stays a single option.
  const lines = text.split('\n').map((line) => line.replaceAll('|', '/').trim());
  return lines.filter(Boolean).slice(0, MOST_OPTIONS);
}

/** Gives a chip its options. What is chosen stays chosen, also under another name, if it still can be. */
export function setOptions(chip: HTMLElement, options: readonly string[]): void {
  const chosen = chip.getAttribute(VALUE_ATTR) ?? '';
  const old = optionsOf(chip);
  // Only a list of the same length counts as renamed, matched by position. With "Open|Done" and
  // "Done" chosen, the new list "Open|Finished" gives index 1, "Finished". This is worked out
  // before the attribute is overwritten.
  const renamed = old.length === options.length ? options[old.indexOf(chosen)] : undefined;
  change(chip, 'Edit options', () => {
    chip.setAttribute(OPTIONS_ATTR, options.join('|'));
    // A word that is still in the list wins over its old position, so reordering doesn't change
    // the choice. With neither, the first option is taken, which is why `options` must not be
    // empty.
    show(chip, options, options.includes(chosen) ? chosen : (renamed ?? options[0]!));
  });
}

export function openChipCard(chip: HTMLElement): void {
  // One card is open at a time; `card` keeps hold of the latest.
  card?.close();
  // The press has put the caret into the chip, where nothing can be written: whoever writes on does so behind it.
  const behind = new Range();
  behind.setStartAfter(chip);
  getSelection()?.collapse(behind.startContainer, behind.startOffset);
  defineToolCss(CHIP_CARD, CHIP_CARD_CSS);
  const pop = openToolPopover({
    className: 'lxk-chip-card',
    overlay: CHIP_CARD,
    role: 'dialog',
    ariaLabel: tr('toolDialogs.chip.title'),
    keepCaret: false,
    // Measures the chip whenever it is called, so the card can be placed anew after its content
    // has changed size.
    place: (el) => placeAtText(el, chip),
    closeOnEscape: true,
    closeOnOutsidePress: true,
  });
  card = pop;
  offerOptions(pop, chip);
}

/** The name of the card's stylesheet. */
export const CHIP_CARD = 'chip-card';

let card: ToolPopover | null = null;

/**
 * A missing or empty attribute gives an empty list, since splitting "" would otherwise leave one
 * blank option.
 */
function optionsOf(chip: Element): string[] {
  return (chip.getAttribute(OPTIONS_ATTR) ?? '').split('|').filter(Boolean);
}

/**
 * Fills the open card with a row for each option and a button that swaps them for the text field
 * of `editOptions`.
 */
function offerOptions(pop: ToolPopover, chip: HTMLElement): void {
  const options = optionsOf(chip);
  const rows = options.map((option, i) => {
    const isChosen = option === chip.getAttribute(VALUE_ATTR);
    const row = tkButton({
      size: 'sm',
      pressed: isChosen,
      onClick() {
        // Pressing the word that is already chosen leaves the chip's markup as it was, so `change`
        // commits nothing.
        change(chip, 'Choose option', () => show(chip, options, option));
        pop.close();
      },
    });
    const tone = h('span', 'lxk-chip-tone');
    // The same count as in `show`, so the dot in the row has the colour that the chip will get.
    tone.dataset.tone = String(i % CHIP_TONES);
    const words = h('span', 'lxk-chip-option', option);
    words.dir = 'auto';
    row.append(tone, words);
    if (isChosen) row.append(tkIcon('check'));
    return row;
  });
  const edit = tkButton({
    kind: 'ghost',
    size: 'sm',
    icon: 'pencil',
    label: tr('toolDialogs.chip.edit'),
    onClick: () => editOptions(pop, chip),
  });
  pop.el.replaceChildren(...rows, edit);
  pop.place();
  // Focus goes to the chosen row, else to the first one, else to the edit button when the chip has
  // no options.
  (rows.find((row) => row.getAttribute('aria-pressed') === 'true') ?? rows[0] ?? edit).focus({
    preventScroll: true,
  });
}

function editOptions(pop: ToolPopover, chip: HTMLElement): void {
  const text = h('textarea', 'lxk-input');
  text.value = optionsOf(chip).join('\n');
  text.rows = 5;
  text.dir = 'auto';
  const save = () => {
    const options = readOptions(text.value);
    // With nothing but blank lines the card stays open and the chip keeps its options.
    if (!options.length) return;
    setOptions(chip, options);
    pop.close();
  };
  const foot = h('div', 'lxk-chip-foot');
  foot.append(
    tkButton({ kind: 'ghost', label: tr('toolDialogs.chip.cancel'), onClick: () => pop.close() }),
    tkButton({ kind: 'primary', label: tr('toolDialogs.chip.save'), onClick: save }),
  );
  const field = tkField({
    label: tr('toolDialogs.chip.title'),
    control: text,
    hint: tr('toolDialogs.chip.hint'),
  });
  // The field takes the place of the rows in the same card, so cancelling closes the card and
  // doesn't lead back to them.
  pop.el.replaceChildren(field, foot);
  pop.place();
  text.focus({ preventScroll: true });
}

function show(chip: HTMLElement, options: readonly string[], chosen: string): void {
  chip.setAttribute(VALUE_ATTR, chosen);
  // Tones go by position: the eighth option has index 7 and gets tone 1. A word that isn't among
  // the options counts as the first, tone 0.
  chip.setAttribute(TONE_ATTR, String(Math.max(0, options.indexOf(chosen)) % CHIP_TONES));
  chip.textContent = chosen;
}

/**
 * Every edit to a chip in the page goes through here. The markup from before is what gets
 * committed, so `edit` must do its work at once and touch nothing outside the chip, or the change
 * is missed.
 */
function change(chip: HTMLElement, label: string, edit: () => void): void {
  runDocumentTool((host) => {
    const before = chip.outerHTML;
    edit();
    if (chip.outerHTML !== before) host.commit([{ el: chip, before }], label);
  });
}

/**
 * Tone 0 has no rule of its own and shows the base background. The rules for 1 to 5 complete the
 * six of `CHIP_TONES`, so a higher number there needs more rules here.
 */
export const CHIP_CARD_CSS = `
.lxk-chip-card { display: flex; flex-direction: column; gap: 2px; min-width: 180px; max-width: 280px; padding: 6px; }
.lxk-chip-card > .lxk-btn { justify-content: flex-start; width: 100%; font-weight: 400; text-align: inherit; }
.lxk-chip-option { display: block; flex: 1; min-width: 0; overflow: hidden; text-overflow: ellipsis; line-height: 18px; }
.lxk-chip-tone { display: block; flex: none; width: 10px; height: 10px; border-radius: 50%; background: #8a948f; }
.lxk-chip-tone[data-tone="1"] { background: #2b7de0; }
.lxk-chip-tone[data-tone="2"] { background: #d08700; }
.lxk-chip-tone[data-tone="3"] { background: #1f9254; }
.lxk-chip-tone[data-tone="4"] { background: #cf3f36; }
.lxk-chip-tone[data-tone="5"] { background: #8a55d6; }
.lxk-chip-card > .lxk-field { padding: 6px; }
.lxk-chip-card textarea { min-height: 112px; padding: 8px 12px; resize: vertical; line-height: 1.5; }
.lxk-chip-foot { display: flex; justify-content: flex-end; gap: 8px; padding: 6px; }
`;
