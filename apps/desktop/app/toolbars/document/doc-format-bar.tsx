// The tools of a document: for the words at the caret, a table, a picture, or the page itself.
import {
  Baseline,
  Bold,
  Ellipsis,
  Highlighter,
  IndentDecrease,
  IndentIncrease,
  Italic,
  Link,
  ListChecks,
  Paintbrush,
  RemoveFormatting,
  Subscript,
  Superscript,
  Underline,
  UnfoldVertical,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { SIGNATURE_ATTR } from '#shared/documents/signature-line.ts';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { DOC_LINE_SPACINGS } from '#shared/page/format/document-values.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { WORDS_ATTR } from '../../editor/menus/bar-items.ts';
import { styleOnce } from '../../editor/popup/popup-styles.ts';
import { useArrowRow } from '../../editor/popup/tools/arrow-row.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import type { DeskPage } from '../../editor/shell-frame/desk-page.ts';
import { useDocPage } from '../../editor/writing/doc-writing.ts';
import { BarButton } from '../bar/bar-button.tsx';
import { BarMenu, BarMenuItem } from '../bar/bar-menu.tsx';
import { PopoverButton } from '../bar/popover-button.tsx';
import { useTier } from '../bar/use-tier.ts';
import { matchFontFamily } from '../fonts/font-families.ts';
import { FontPicker } from '../fonts/font-picker.tsx';
import { ColorGrid } from '../format/color-grid.tsx';
import { FormatPanel } from '../format/format-panel.tsx';
import { ALIGNMENTS, type FormatReadout, readoutOfLook } from '../format/format-readout.ts';
import { SizeField } from '../format/size-field.tsx';
import { AlignGlyph, FormatGlyph, ListGlyph } from '../selection/glyphs.tsx';
import { PlayEditButton } from '../selection/play-switch.tsx';
import { type DocTool, docBarKind, docToolsFor } from './bar-kind.ts';
import { ColumnsForm } from './columns-form.tsx';
import css from './doc-format-bar.css?inline';
import { docObjectKindKey } from './object-name.ts';
import { ObjectTool } from './object-tools.tsx';
import { PageTool } from './page-tools.tsx';
import { SpacingForm } from './spacing-form.tsx';
import { StyleMenu, styleLabel } from './style-menu.tsx';
import { TableTool } from './table-tools.tsx';

/**
 * DocFormatBar calls this in its body on every render, so it has to stay cheap to repeat.
 */
export const ensureDocFormatBarStyles = styleOnce('lx-doc-format-bar-css', css);

/** What goes into the More menu first when there is little room. */
const LEAVES_FIRST: readonly DocTool[] = [
  ...(['script', 'clear', 'indent', 'spacing', 'paint', 'lists', 'link', 'font', 'align'] as const),
  ...([
    'size',
    'pageColor',
    'paper',
    'margins',
    'cellFill',
    'orientation',
    'objAlign',
    'color',
    'style',
    'wrap',
  ] as const),
];
/**
 * This set and the next one route a tool to its component. A page tool that is missing here would
 * fall through to TextTool, which draws nothing for names it does not know.
 */
const PAGE_TOOLS = new Set<DocTool>(['pageMode', 'paper', 'orientation', 'margins', 'pageColor', 'pageSetup']);
/**
 * These tools act on the selected element, so they are drawn only while there is a selection.
 */
const OBJECT_TOOLS = new Set<DocTool>(['sign', 'wrap', 'objAlign', 'crop', 'caption', 'delete']);

/**
 * The selection, the caret and whether the page is picked give a kind; the kind gives a list of
 * tools; the measured tier then splits that list between the row and the More menu. Both halves
 * are drawn by the same inner function, so a tool behaves alike in either place.
 */
export function DocFormatBar({ page }: { page: DeskPage }): ReactNode {
  const { t } = useTranslation();
  ensureDocFormatBarStyles();
  const { formatting, selected, commands } = useStore(pageState);
  const isPagePicked = useDocPage();
  const { ref: row, onKeyDown } = useArrowRow();
  const caret = formatting?.doc ?? null;
  const kind = docBarKind(selected, caret, { page: isPagePicked });
  // The flags tell docToolsFor what this page and this selection can take. The page colour is
  // filtered out afterwards, because it depends on whether the page reports the docPageColor
  // command and not on the selection.
  const tools = docToolsFor(kind, {
    paged: page.isPaged,
    signature: selected?.attributes[SIGNATURE_ATTR] !== undefined,
    wrap: selected?.docObject !== undefined,
    align: selected?.docAlign !== undefined,
  }).filter((tool) => tool !== 'pageColor' || commands.has('docPageColor'));
  // The order of LEAVES_FIRST is kept, and tools that are not in the bar now are dropped, so every
  // step of the tier hides a tool that is really there. Tools absent from LEAVES_FIRST, such as
  // marks or table, stay in the row at any width.
  const leaves = LEAVES_FIRST.filter((tool) => tools.includes(tool));
  // The second argument changes with the kind and with the list of tools, since a row with other
  // tools has another width. The last is the number of tools that can leave.
  const tier = useTier(row, `${kind}:${tools.join()}`, leaves.length);
  // The tier counts how many leaves are hidden. With script, clear and indent as the first leaves,
  // a tier of 2 hides script and clear and keeps indent; a tier of 0 hides none, and the More
  // button is not drawn.
  const hidden = new Set(leaves.slice(0, tier));
  const { act } = page;
  // This wrapper passes the key alone. Handing t straight to map would also give it the index as
  // its second argument, where it expects the values for the placeholders.
  const inWords = (key: string) => t(key);

  // The name serves as the React key, as the results are drawn from a mapped list. The order of
  // the checks matters little, since the sets do not overlap, but TextTool has to come last
  // because it takes whatever is left.
  const tool = (name: DocTool): ReactNode => {
    if (PAGE_TOOLS.has(name)) return <PageTool key={name} tool={name} readText={page.readText} act={act} />;
    if (OBJECT_TOOLS.has(name))
      return selected && <ObjectTool key={name} tool={name} selected={selected} act={act} />;
    // The fill of a cell belongs to the table tools, though it is a colour.
    if (name === 'table' || name === 'cellFill') return <TableTool key={name} tool={name} act={act} />;
    return <TextTool key={name} tool={name} formatting={formatting} act={act} />;
  };
  return (
    <div
      ref={row}
      className="dfb"
      role="toolbar"
      onKeyDown={onKeyDown}
      aria-label={t('docbar.bar')}
      data-kind={kind}
      data-testid="doc-format-bar"
    >
      {(kind === 'image' || kind === 'object') && selected && (
        <span className="sbr-kind">
          {t(kind === 'image' ? 'docbar.kind.image' : docObjectKindKey(selected))}
        </span>
      )}
      {selected?.play && (
        <PlayEditButton t={t} editing={selected.play.editing} testId="docbar-play" onCommand={act} />
      )}
      {tools.filter((name) => !hidden.has(name)).map(tool)}
      {hidden.size > 0 && (
        <PopoverButton
          icon={<Ellipsis size={16} />}
          label={t('tree.more')}
          bare
          testId="docbar-more"
          {...{
            [WORDS_ATTR]: tools
              .flatMap((name) => (hidden.has(name) ? wordsOf(name) : []))
              .map(inWords)
              .join(' '),
          }}
          panel={{ align: 'right' }}
        >
          {() => <div className="dfb-more">{tools.filter((name) => hidden.has(name)).map(tool)}</div>}
        </PopoverButton>
      )}
    </div>
  );
}

/** What stands in this bar alone: the menus know the words for everything else. */
function wordsOf(tool: DocTool): readonly string[] {
  // Tools without an entry add no words. The table below is a constant declared after this
  // function, which works because the function runs only on render, when the module has been
  // evaluated.
  return NAMED_HERE[tool] ?? [];
}

/**
 * These are translation keys, joined into the words attribute of the More button for the tools it
 * hides. The panel draws its tools through a function, so the button itself has to carry their
 * words.
 */
const NAMED_HERE: Partial<Record<DocTool, readonly string[]>> = {
  style: ['docbar.style'],
  size: ['format.fontSize', 'docbar.words.size'],
  color: ['format.textColor', 'docbar.words.color', 'format.highlight', 'docbar.words.highlight'],
  spacing: ['docbar.spacing', 'docbar.words.spacing'],
  cellFill: ['docbar.cellFill'],
  paper: ['pageSetup.size'],
  margins: ['pageSetup.margin'],
  pageColor: ['docbar.pageColor'],
};

/**
 * The formatting is null when the page has reported none, and the controls then show their resting
 * state.
 */
interface TextToolProps {
  tool: DocTool;
  formatting: FormattingState | null;
  act(command: CommandName, value?: string): void;
}

/**
 * The first item of each entry does two jobs: it is the command that is sent, and the field of the
 * formatting state that tells whether the button is pressed. A new entry must fit both.
 */
const MARKS = [
  ['bold', 'menus.bold', Bold],
  ['italic', 'menus.italic', Italic],
  ['underline', 'menus.underline', Underline],
] as const;
/**
 * Built like MARKS, so that one branch of TextTool can draw either list.
 */
const SCRIPTS = [
  ['superscript', 'menus.superscript', Superscript],
  ['subscript', 'menus.subscript', Subscript],
] as const;

/**
 * Each case draws the controls for one tool name, reads their state from the last reported
 * formatting and sends changes through act. Nothing is kept here: a button looks pressed only once
 * the page reports the new state.
 */
function TextTool({ tool, formatting, act }: TextToolProps): ReactNode {
  const { t } = useTranslation();
  const caret = formatting?.doc;
  // For plain commands that have no pressed state. The command is the key, which keeps the two
  // buttons of the indent case apart.
  const one = (icon: ReactNode, label: string, command: CommandName, value?: string) => (
    <BarButton
      key={command}
      icon={icon}
      label={t(label)}
      data-testid={`docbar-${tool}`}
      onClick={() => act(command, value)}
    />
  );
  switch (tool) {
    case 'paint': {
      // The click's detail counts quick clicks in a row. From off, a double click sends once for
      // the first click and keep for the second; a single click while a mode is on sends off. A
      // press from the keyboard has a detail of 0 and so toggles like a single click.
      const mode = formatting?.paintFormat.mode ?? 'off';
      return (
        <BarButton
          icon={<Paintbrush size={16} />}
          label={t('menus.paintFormat')}
          hint={t('docbar.paintHint')}
          aria-pressed={mode !== 'off'}
          data-testid="docbar-paint"
          onClick={({ detail }) => act('docPaintFormat', detail > 1 ? 'keep' : mode === 'off' ? 'once' : 'off')}
        />
      );
    }
    // The panel gets a full readout from lookAt, which fills in defaults, so it can be drawn even
    // without any formatting.
    case 'format':
      return (
        <PopoverButton icon={<FormatGlyph />} label={t('selbar.text')} bare testId="docbar-format">
          {() => (
            <FormatPanel
              canEdit
              look={lookAt(formatting)}
              text=""
              onFormatCommand={({ command, value }) => act(command, value)}
            />
          )}
        </PopoverButton>
      );
    case 'style': {
      // Only headings have a level: H4 gives the heading key with level 4, while an unknown or
      // absent block gives the key for normal text and no values for the placeholder.
      const { key, level } = styleLabel(caret?.block);
      return (
        <PopoverButton
          icon={null}
          className="dfb-style"
          word={t(key, level ? { level } : undefined)}
          label={t('docbar.style')}
          testId="docbar-style"
        >
          {(close) => (
            <StyleMenu
              t={t}
              block={caret?.block}
              onPick={(value) => {
                act('setBlockType', value);
                close();
              }}
            />
          )}
        </PopoverButton>
      );
    }
    // A preview without a font means that the pointer or focus has left the choices, and is sent
    // as revertFontPreview with no value. A real pick sends the whole font stack.
    case 'font':
      return (
        <FontPicker
          value={matchFontFamily(caret?.fontFamily ?? '')}
          text=""
          onPick={({ stack }) => act('fontName', stack)}
          onPreview={(font) => act(font ? 'previewFont' : 'revertFontPreview', font?.stack)}
        />
      );
    // The size is rounded to half points, so 10.74 is doubled to 21.48, rounded to 21 and shown as
    // 10.5. Without a caret no number is worked out. The unit is added on the way out, because act
    // takes text.
    case 'size':
      return (
        <SizeField
          size={caret && Math.round(caret.fontSizePt * 2) / 2}
          inPoints
          label={t('format.fontSize')}
          words={t('docbar.words.size')}
          testId="docbar-size"
          onApply={(size, command) => act(command, `${size}pt`)}
        />
      );
    // Both tools are plain toggles and differ only in their list. A field that is not reported
    // counts as not pressed.
    case 'marks':
    case 'script':
      return (tool === 'marks' ? MARKS : SCRIPTS).map(([command, name, Icon]) => (
        <BarButton
          key={command}
          icon={<Icon size={16} />}
          label={t(name)}
          aria-pressed={formatting?.[command] ?? false}
          data-testid={`docbar-${command}`}
          onClick={() => act(command)}
        />
      ));
    case 'color':
      return (
        <>
          <ColorButton mode="text" icon={<Baseline size={16} />} color={caret?.color} act={act} />
          <ColorButton mode="highlight" icon={<Highlighter size={16} />} color={caret?.highlight} act={act} />
        </>
      );
    case 'link':
      return one(<Link size={16} />, 'menus.link', 'insertLink');
    case 'clear':
      return one(<RemoveFormatting size={16} />, 'menus.clear', 'removeFormat');
    // The button falls back to left when the caret reports no alignment, but the menu compares the
    // reported value itself, so in that case no item is marked as active.
    case 'align':
      return (
        <PopoverButton
          icon={<AlignGlyph align={caret?.align ?? 'left'} />}
          label={t('format.align')}
          now={t(`docbar.align.${caret?.align ?? 'left'}`)}
          testId="docbar-align"
        >
          {(close) => (
            <BarMenu>
              {ALIGNMENTS.map(([command, align]) => (
                <BarMenuItem
                  key={align}
                  icon={<AlignGlyph align={align} />}
                  label={t(`docbar.align.${align}`)}
                  active={caret?.align === align}
                  onClick={() => {
                    close();
                    act(command);
                  }}
                />
              ))}
            </BarMenu>
          )}
        </PopoverButton>
      );
    case 'spacing':
      return <SpacingTool caret={caret} act={act} />;
    // The three buttons compare the same field with ul, ol and check, so at most one of them is
    // pressed.
    case 'lists':
      return (
        <>
          <BarButton
            icon={<ListGlyph />}
            label={t('menus.bullets')}
            aria-pressed={caret?.list === 'ul'}
            data-testid="docbar-bullets"
            onClick={() => act('insertUnorderedList')}
          />
          <BarButton
            icon={<ListGlyph ordered />}
            label={t('menus.numbers')}
            aria-pressed={caret?.list === 'ol'}
            data-testid="docbar-numbers"
            onClick={() => act('insertOrderedList')}
          />
          <BarButton
            icon={<ListChecks size={16} />}
            label={t('menus.checklist')}
            aria-pressed={caret?.list === 'check'}
            data-testid="docbar-checklist"
            onClick={() => act('insertChecklist')}
          />
        </>
      );
    case 'indent':
      return (
        <>
          {one(<IndentDecrease size={16} />, 'menus.outdent', 'outdent')}
          {one(<IndentIncrease size={16} />, 'menus.indent', 'indent')}
        </>
      );
    // A name that no component knows draws nothing instead of failing.
    default:
      return null;
  }
}

/**
 * The text and the highlight button differ only by mode, which picks the labels, the search words
 * and the command. An empty colour is treated like a missing one: the line under the icon turns
 * transparent, though it keeps its place.
 */
function ColorButton(props: {
  mode: 'text' | 'highlight';
  icon: ReactNode;
  color: string | undefined;
  act: TextToolProps['act'];
}): ReactNode {
  const { mode, icon, color, act } = props;
  const { t } = useTranslation();
  return (
    <PopoverButton
      icon={
        <span className="dfb-ink" style={{ borderColor: color || 'transparent' }}>
          {icon}
        </span>
      }
      label={t(mode === 'text' ? 'format.textColor' : 'format.highlight')}
      bare
      testId={`docbar-color-${mode}`}
      {...{ [WORDS_ATTR]: t(mode === 'text' ? 'docbar.words.color' : 'docbar.words.highlight') }}
    >
      {(close) => (
        <ColorGrid
          mode={mode}
          color={color}
          onPick={(picked) => {
            // Highlighting goes out as backColor, the command name for the colour behind the
            // words.
            act(mode === 'text' ? 'foreColor' : 'backColor', picked);
            close();
          }}
        />
      )}
    </PopoverButton>
  );
}

/** The usual spacings at once, and forms for any other and for columns. */
function SpacingTool({ caret, act }: { caret: FormattingState['doc']; act: TextToolProps['act'] }): ReactNode {
  const { t } = useTranslation();
  // Null shows the menu of usual spacings; the other two values replace it with a form inside the
  // same panel. The state lives here and not in the panel, because choosing a form must redraw the
  // panel without closing it.
  const [form, setForm] = useState<'spacing' | 'columns' | null>(null);
  // The forms leave their heading to the caller through FormHead; this one uses the title and
  // ignores the optional section.
  const head = (title: string) => <h3 className="dfm-head">{title}</h3>;
  return (
    <PopoverButton
      icon={<UnfoldVertical size={16} />}
      label={t('docbar.spacing')}
      testId="docbar-spacing"
      {...{ [WORDS_ATTR]: t('docbar.words.spacing') }}
    >
      {(close) => {
        // The values travel as JSON, as act takes a single string. The form is reset before
        // closing, so that the panel opens on the menu again after a change was applied.
        const done = (command: CommandName, value: object) => {
          act(command, JSON.stringify(value));
          setForm(null);
          close();
        };
        // The form mounts only when it is chosen, so it takes its starting values from the caret
        // of that moment. It sends the line spacing together with the space before and after.
        if (form === 'spacing') {
          return (
            <SpacingForm
              t={t}
              caret={caret ?? {}}
              head={head}
              apply={(line, beforePt, afterPt) => done('docSpacing', { line, beforePt, afterPt })}
            />
          );
        }
        if (form === 'columns') {
          return (
            <ColumnsForm
              t={t}
              caret={caret ?? {}}
              head={head}
              apply={(columns) => done('docColumns', columns)}
            />
          );
        }
        // A usual spacing sends the line value alone, without beforePt and afterPt: picking 1.5
        // would send {"line":1.5}. The active item is found by comparing text, so the caret has to
        // report the spacing written just as in the list.
        return (
          <BarMenu>
            {DOC_LINE_SPACINGS.map((spacing) => (
              <BarMenuItem
                key={spacing}
                label={spacing}
                active={caret?.lineSpacing === spacing}
                testId={`docbar-line-${spacing}`}
                onClick={() => done('docSpacing', { line: Number(spacing) })}
              />
            ))}
            <hr />
            <BarMenuItem
              label={t('docfmt.customSpacing')}
              testId="docbar-custom-spacing"
              onClick={() => setForm('spacing')}
            />
            <BarMenuItem
              label={t('docfmt.columnOptions')}
              testId="docbar-columns"
              onClick={() => setForm('columns')}
            />
          </BarMenu>
        );
      }}
    </PopoverButton>
  );
}

/**
 * Turns the reported formatting into the flat readout that FormatPanel expects. The look of the
 * paragraph is spread last, so any field it returns wins over the ones set before it.
 */
function lookAt(formatting: FormattingState | null): FormatReadout {
  // The defaults cover both a null formatting and single fields that were left out.
  const {
    doc: caret,
    bold = false,
    italic = false,
    underline = false,
    strikethrough = false,
  } = formatting ?? {};
  // The size comes from the general caret, not from the document one. A font size of 14.67px
  // becomes 15; a missing one parses to NaN, which fails the test for more than 0 and leaves the
  // size out of the readout.
  const size = Math.round(Number.parseFloat(formatting?.caret?.fontSize ?? ''));
  return {
    bold,
    italic,
    underline,
    strikethrough,
    ...(size > 0 ? { size } : {}),
    color: caret?.color ?? null,
    fontFamily: matchFontFamily(caret?.fontFamily ?? ''),
    align: caret?.align ?? 'left',
    ...readoutOfLook(formatting?.paragraph?.look),
  };
}
