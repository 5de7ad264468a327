// The tools for what is selected on a page that is no document: named after what it is, and as many as there is room for.
import {
  Bold,
  Copy,
  Ellipsis,
  Italic,
  Sparkles,
  Strikethrough,
  TextCursorInput,
  Trash2,
  Underline,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { ZOrderState } from '#shared/frame/canvas-commands.ts';
import { type CommandName, SIZE_WHERE_LEFT, type ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { useStore } from '../../core/store.ts';
import { DECK_MOTION_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { WORDS_ATTR } from '../../editor/menus/bar-items.ts';
import { useArrowRow } from '../../editor/popup/tools/arrow-row.ts';
import { type PageState, pageState } from '../../editor/reports/page-state.ts';
import { ensureSelectionBarStyles } from '../../editor/shell-frame/selection-bar-styles.ts';
import { BarButton } from '../bar/bar-button.tsx';
import { BarMenu, BarMenuItem } from '../bar/bar-menu.tsx';
import { PopoverButton } from '../bar/popover-button.tsx';
import { useTier } from '../bar/use-tier.ts';
import { FONT_FAMILIES, matchFontFamily } from '../fonts/font-families.ts';
import { FontPicker } from '../fonts/font-picker.tsx';
import { selectionText } from '../fonts/font-sample.ts';
import { FormatPanel } from '../format/format-panel.tsx';
import { ALIGN_OF, ALIGNMENTS, type FormatReadout, readoutOfLook } from '../format/format-readout.ts';
import { SizeField } from '../format/size-field.tsx';
import { type BarReadout, caretReadout, fromCaret, hexOf } from './caret-readout.ts';
import { AlignGlyph, ClearFormatGlyph, FormatGlyph, LinkGlyph, ListGlyph } from './glyphs.tsx';
import { LayerMenu, LayerStack } from './layer-tool.tsx';
import { PlayEditButton } from './play-switch.tsx';
import { type SelectionTool, selectionKind, toolsFor } from './selection-kind.ts';
import { inlineAt, LAST_TIER } from './tiers.ts';

/**
 * Without `canEdit` the tools are still shown, but disabled.
 */
export interface SelectionBarProps {
  canEdit: boolean;
  onSlide: boolean;
  onAction(action: ToolbarAction): void;
}

/**
 * The command, the flag in the readout that tells whether it is on, and the icon. Command and flag
 * differ for `strikethrough`, which is `strike` in the readout.
 */
const MARKS = [
  ['bold', 'bold', Bold],
  ['italic', 'italic', Italic],
  ['underline', 'underline', Underline],
  ['strikethrough', 'strike', Strikethrough],
] as const;

/** Shown in the More menu by these names. */
const MORE_TEXT: Partial<Record<SelectionTool, string>> = {
  editText: 'selbar.editText',
  animate: 'selbar.animate',
  duplicate: 'selbar.duplicate',
  delete: 'selbar.delete',
  clear: 'format.clear',
  link: 'menus.link',
};

/** More words that find these, and what they are folded into, among the commands. */
const MORE_WORDS: Partial<Record<SelectionTool, readonly string[]>> = {
  size: ['format.fontSize', 'docbar.words.size'],
  color: ['selbar.color', 'docbar.words.color', 'docbar.words.highlight'],
};

/**
 * From the page state come the kind of the selection, the tools for it and, by the room in the
 * row, where each tool stands. What a tool shows is read from `readout` and `look`; what it does
 * goes mostly through `fire`, which tells the page and corrects the readout at once.
 */
export function SelectionBar({ canEdit, onSlide, onAction }: SelectionBarProps): ReactNode {
  const { t } = useTranslation();
  ensureSelectionBarStyles();
  const page = useStore(pageState);
  const { selected, count, commands } = page;
  const { ref: row, onKeyDown } = useArrowRow();
  const kind = selectionKind(selected, count);
  // `played` means that it can be played and isn't being edited. Several elements can always be
  // layered; a single one can unless it says `false`, so a missing answer counts as yes. Last, a
  // tool with a command of its own is dropped if the page doesn't list that command.
  const tools = toolsFor(kind, {
    played: selected?.play !== undefined && !selected.play.editing,
    onSlide,
    canLayer: count > 1 || selected?.zOrderable !== false,
    canAnimate: onSlide && selected?.deckMotion !== undefined,
  }).filter((tool) => commandOf(tool) === null || commands.has(commandOf(tool)!));
  // The text in the middle changes with the kind and with the tools, so a row with other contents
  // is told apart from the one before.
  const tier = useTier(row, `${kind}:${tools.join()}`, LAST_TIER);
  const { inline, more, aa, showKind, textInPanel } = inlineAt(tools, tier);
  const [readout, follow] = useReadout(page);
  // The words inside may have another colour than their element.
  const [picked, setPicked] = useState<{ of?: string; color?: string }>({});

  // Has to stay below the hooks, since React needs the same ones on each render. The empty row
  // still carries the ref.
  if (!selected && count === 0) return <div ref={row} className="sbr" />;

  // The page gets the command first, then the readout is changed to match without waiting for its
  // report. A text colour is also noted with the selector it was picked for. An empty string is
  // still sent as a value; only `undefined` leaves it out.
  const fire = (command: CommandName, value?: string) => {
    if (!canEdit) return;
    onAction(value === undefined ? { command } : { command, value });
    follow(command, value);
    if (command === 'foreColor') setPicked({ of: selected?.cssSelector, color: value });
  };
  // Tools that need just one click. The More menu goes by this table too: a tool with an entry
  // here becomes a menu item, any other is put there with its whole control. `animate` doesn't
  // pass through `fire`, so it is the disabled button that holds it back without `canEdit`.
  const run: Partial<Record<SelectionTool, () => void>> = {
    editText: () => fire('editElementText'),
    clear: () => fire('removeFormat'),
    link: () => fire('insertLink'),
    animate: () => sendWindowEvent(DECK_MOTION_EVENT),
    duplicate: () => fire('duplicateElement'),
    delete: () => fire(count > 1 ? 'deleteMulti' : 'deleteSingleElement'),
  };
  // Puts the search words of the given tools into one attribute, in the user's language: `size`
  // and `color` together give five texts with blanks between. Tools without words of their own add
  // nothing.
  const foundBy = (...all: SelectionTool[]) => {
    const keys = all.flatMap((tool) => MORE_WORDS[tool] ?? []);
    return { [WORDS_ATTR]: keys.map((key) => t(key)).join(' ') };
  };
  const look = lookOf(readout, stylesOf(page));
  // Holds only while the same element is selected; with another selector the picked colour is
  // ignored.
  const ownColor = picked.of === selected?.cssSelector ? picked.color : undefined;
  const words = selectionText(selected);
  // Shared by the text button and the colour button, so both send their commands through `fire`.
  // `more` is put inside the panel.
  const panel = (more?: ReactNode) => (
    <FormatPanel
      canEdit={canEdit}
      look={look}
      text={words}
      onFormatCommand={({ command, value }) => fire(command, value)}
    >
      {more}
    </FormatPanel>
  );
  // For tools that have an entry in both `MORE_TEXT` and `run`; without one, the label or the
  // click would fail. `before` runs ahead of the command, to close a panel that the button stands
  // in.
  const plain = (tool: SelectionTool, icon: ReactNode, before?: () => void) => (
    <BarButton
      key={tool}
      icon={icon}
      label={t(MORE_TEXT[tool]!)}
      disabled={!canEdit}
      data-testid={`selbar-${tool}`}
      onClick={() => {
        before?.();
        run[tool]!();
      }}
    />
  );
  // Functions, not elements, so a tool is built only where it is placed. The type demands an entry
  // for each tool, so a new one can't be forgotten here.
  const shown: Record<SelectionTool, () => ReactNode> = {
    editText: () => plain('editText', <TextCursorInput size={16} />),
    // A preview goes straight to `onAction`: through `fire`, the readout would take up a font that
    // was only tried. No font means that the preview is taken back.
    font: () => (
      <FontPicker
        key="font"
        value={readout.font ?? look.fontFamily}
        disabled={!canEdit}
        text={words}
        onPick={({ stack }) => fire('fontName', stack)}
        onPreview={(font) =>
          onAction(font ? { command: 'previewFont', value: font.stack } : { command: 'revertFontPreview' })
        }
      />
    ),
    // The field itself says which command to send, as there is more than one for a size; 18 goes
    // out as "18px".
    size: () => (
      <SizeField
        key="size"
        size={look.size}
        label={t('format.fontSize')}
        words={t('docbar.words.size')}
        disabled={!canEdit}
        testId="selbar-size"
        onApply={(size, command) => fire(command, `${size}px`)}
      />
    ),
    // One tool in the list, but four buttons in the row.
    style: () =>
      MARKS.map(([command, flag, Icon]) => (
        <BarButton
          key={command}
          icon={<Icon size={16} />}
          label={t(`format.${command}`)}
          aria-pressed={readout[flag]}
          disabled={!canEdit}
          data-testid={`selbar-${command}`}
          onClick={() => fire(command)}
        />
      )),
    // If the elements differ, the left glyph stands in, but no alignment is named as the present
    // one and no item is active.
    align: () => (
      <PopoverButton
        key="align"
        icon={<AlignGlyph align={readout.align ?? 'left'} />}
        label={t('format.align')}
        now={readout.align && t(`docbar.align.${readout.align}`)}
        disabled={!canEdit}
      >
        {(close) => (
          <BarMenu>
            {ALIGNMENTS.map(([command, align]) => (
              <BarMenuItem
                key={align}
                icon={<AlignGlyph align={align} />}
                label={t(`format.align${align[0]!.toUpperCase()}${align.slice(1)}`)}
                active={readout.align === align}
                onClick={() => {
                  // Closed first, so the popover is on its way out before the command reaches the
                  // page.
                  close();
                  fire(command);
                }}
              />
            ))}
          </BarMenu>
        )}
      </PopoverButton>
    ),
    // `false` is the bulleted list and comes first. Neither button shows a pressed state, as the
    // readout knows nothing of lists.
    lists: () =>
      [false, true].map((ordered) => (
        <BarButton
          key={String(ordered)}
          icon={<ListGlyph ordered={ordered} />}
          label={t(ordered ? 'format.numberedList' : 'format.bulletList')}
          disabled={!canEdit}
          onClick={() => fire(ordered ? 'insertOrderedList' : 'insertUnorderedList')}
        />
      )),
    link: () => plain('link', <LinkGlyph />),
    clear: () => plain('clear', <ClearFormatGlyph />),
    // The swatch takes the first that is known: the colour just picked, that of the text, that of
    // the background, else nothing.
    color: () => (
      <PopoverButton
        key="color"
        icon={
          <span
            className="sbr-color"
            style={{ background: ownColor ?? look.color ?? look.bg ?? 'transparent' }}
          />
        }
        label={t('selbar.color')}
        disabled={!canEdit}
        testId="selbar-color"
        {...foundBy('color')}
      >
        {() => panel()}
      </PopoverButton>
    ),
    // When the place isn't known, the icon shows the lower of two sheets, while the menu is given
    // null and so disables no move.
    layer: () => (
      <PopoverButton
        key="layer"
        icon={<LayerStack {...(zOrderOf(selected?.zOrder) ?? { index: 0, count: 2 })} />}
        label={t('selbar.layer')}
        disabled={!canEdit}
        testId="selbar-layer"
      >
        {() => <LayerMenu place={zOrderOf(selected?.zOrder)} act={fire} />}
      </PopoverButton>
    ),
    animate: () => plain('animate', <Sparkles size={16} />),
    duplicate: () => plain('duplicate', <Copy size={16} />),
    delete: () => plain('delete', <Trash2 size={16} />),
  };
  return (
    <div
      ref={row}
      className="sbr"
      role="toolbar"
      aria-label={t('selbar.title')}
      data-testid="selection-bar"
      onKeyDown={onKeyDown}
    >
      {showKind && (
        <span className="sbr-kind">
          {count > 1 ? t('selbar.kind.multi', { count }) : t(`selbar.kind.${kind}`)}
        </span>
      )}
      {selected?.play && (
        <PlayEditButton
          t={t}
          editing={selected.play.editing}
          disabled={!canEdit}
          testId="selbar-play"
          onCommand={fire}
        />
      )}
      {aa && (
        <PopoverButton
          icon={<FormatGlyph />}
          label={t('selbar.text')}
          disabled={!canEdit}
          bare
          testId="selbar-aa"
          {...foundBy('size', 'color')}
        >
          {(close) =>
            // What the format panel has no buttons for stands nowhere else.
            panel(
              textInPanel && (
                <>
                  {tools.includes('lists') && shown.lists()}
                  {tools.includes('link') && plain('link', <LinkGlyph />, close)}
                </>
              ),
            )
          }
        </PopoverButton>
      )}
      {inline.filter((tool) => !textInPanel || shown[tool]).map((tool) => shown[tool]())}
      {more.length > 0 && (
        <PopoverButton
          icon={<Ellipsis size={16} />}
          label={t('tree.more')}
          bare
          testId="selbar-more"
          {...foundBy(...more)}
          panel={{ align: 'right' }}
        >
          {(close) => (
            <BarMenu>
              {more.map((tool) =>
                run[tool] ? (
                  <BarMenuItem
                    key={tool}
                    label={t(MORE_TEXT[tool]!)}
                    danger={tool === 'delete'}
                    disabled={!canEdit}
                    onClick={() => {
                      // The menu closes before the tool runs, as with the alignments.
                      close();
                      run[tool]!();
                    }}
                  />
                ) : (
                  <div key={tool} className="sbr-more">
                    {shown[tool]()}
                  </div>
                ),
              )}
            </BarMenu>
          )}
        </PopoverButton>
      )}
    </div>
  );
}

/** The page's report, and what was changed since: it shows at once. */
function useReadout(page: PageState): [BarReadout, (command: CommandName, value?: string) => void] {
  // A caret inside the one selected element goes before the styles of that element, since the
  // words there may look different. With several selected there is no caret to go by.
  const { selected, count, formatting } = page;
  const caret = count > 1 ? null : caretReadout(formatting, selected?.cssSelector);
  const reported = caret ? fromCaret(caret) : readoutOf(stylesOf(page));
  // Changes are tied to the very object of the page state they were made on. Once the store hands
  // out another, they no longer count and the report rules again, even if it disagrees.
  const [changed, setChanged] = useState<{ of: PageState; by: Partial<BarReadout> }>({ of: page, by: {} });
  const now = changed.of === page ? { ...reported, ...changed.by } : reported;
  const change = (command: CommandName, value?: string) => {
    // Worked out from what is shown now, not from the report: two clicks on Bold before the next
    // report go from off to on and back to off.
    const by = readoutChange(now, command, value);
    // Earlier changes on the same page state are kept, so Bold and then Italic shows both; those
    // of an older state are dropped.
    if (by) setChanged({ of: page, by: { ...(changed.of === page ? changed.by : {}), ...by } });
  };
  return [now, change];
}

/** Null when a tool needs no command of its own. */
function commandOf(tool: SelectionTool): string | null {
  // `layer`, for one, stays only if the page lists `zOrder`. A tool that isn't named here, such as
  // `font`, gives null and passes the filter in `SelectionBar`.
  const own: Partial<Record<SelectionTool, string>> = {
    editText: 'editElementText',
    duplicate: 'duplicateElement',
    layer: 'zOrder',
  };
  return own[tool] ?? null;
}

/**
 * Foretells what a command does to the readout, as just the fields that change. Null means that
 * nothing shown is affected, or that the value can't be read, and the readout is then left alone.
 */
export function readoutChange(
  now: BarReadout,
  command: CommandName,
  value?: string,
): Partial<BarReadout> | null {
  if (command === 'bold' || command === 'italic' || command === 'underline')
    return { [command]: !now[command] };
  if (command === 'strikethrough') return { strike: !now.strike };
  // Font, size, colour and alignment keep their shown values until the page reports.
  if (command === 'removeFormat') return { bold: false, italic: false, underline: false, strike: false };
  if (ALIGN_OF[command]) return { align: ALIGN_OF[command] };
  if (command === 'fontSize' || command === SIZE_WHERE_LEFT) {
    // "18px" gives 18. With no number at the start there is nothing to show, so the old size
    // stays.
    const size = Number.parseInt(value ?? '', 10);
    return Number.isNaN(size) ? null : { size };
  }
  // The command carries the stack, the readout the `value` of that font. A stack that isn't among
  // the offered ones changes nothing.
  const font = command === 'fontName' && FONT_FAMILIES.find(({ stack }) => stack === value);
  return font ? { font: font.value } : null;
}

type Styles = Readonly<Record<string, string | null>> | undefined;

/** Of several elements, what they have in common. */
function stylesOf({ selected, count, common, formatting }: PageState): Styles {
  // Null or missing entries here stand for styles that the elements don't share.
  if (count > 1) return common;
  // Only while the selected element is the one being written in does the highlight of its
  // paragraph replace the element's own. The other styles stay those of the element.
  const words = formatting?.editing === selected?.cssSelector && formatting?.paragraph?.look;
  return words ? { ...selected?.computedStyles, highlight: words.highlight } : selected?.computedStyles;
}

/**
 * Missing and null styles are allowed throughout. A null weight counts as 0 and is not bold, so
 * two elements of 700 and 400 leave Bold unpressed; from 600 on it is bold. An unreadable size or
 * colour is left out.
 */
function readoutOf(styles: Styles = {}): BarReadout {
  const line = styles.textDecorationLine ?? styles.textDecoration ?? '';
  const size = Math.round(Number.parseFloat(styles.fontSize ?? ''));
  // An empty alignment gives `undefined`, not left, so that the bar can tell "not known" from
  // "left".
  const align = styles.textAlign ?? '';
  return {
    bold: Number(styles.fontWeight) >= 600,
    italic: styles.fontStyle === 'italic',
    underline: line.includes('underline'),
    strike: line.includes('line-through'),
    align: !align
      ? undefined
      : /center/.test(align)
        ? 'center'
        : /right|end/.test(align)
          ? 'right'
          : /justify/.test(align)
            ? 'justify'
            : 'left',
    font: matchFontFamily(styles.fontFamily ?? ''),
    ...(size > 0 ? { size } : {}),
    ...(hexOf(styles.color) ? { color: hexOf(styles.color)! } : {}),
  };
}

/**
 * Puts the readout into the form that the format panel takes, with null for no colour and an empty
 * string for no font. What `readoutOfLook` finds in the styles is spread last, so it wins wherever
 * both have a field.
 */
function lookOf(readout: BarReadout, styles: Styles = {}): FormatReadout {
  return {
    color: readout.color ?? null,
    ...(readout.size ? { size: readout.size } : {}),
    fontFamily: readout.font ?? '',
    bold: readout.bold,
    italic: readout.italic,
    underline: readout.underline,
    strikethrough: readout.strike,
    align: readout.align,
    ...readoutOfLook(styles),
  };
}

/**
 * The value comes untyped from the page, so both numbers are checked. Anything else, null
 * included, gives null, which the layer tool takes as a place not known.
 */
function zOrderOf(value: unknown): ZOrderState | null {
  const { index, count } = (value ?? {}) as Partial<ZOrderState>;
  return typeof index === 'number' && typeof count === 'number' ? { index, count } : null;
}
