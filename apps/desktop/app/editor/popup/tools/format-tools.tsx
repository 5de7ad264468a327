// The formats that the card offers while no bar above the page does: for selected words, for a block of text, and for an
// element's ground and border.
import {
  AlignCenter,
  AlignJustify,
  AlignLeft,
  AlignRight,
  Bold,
  Italic,
  List,
  ListChecks,
  ListOrdered,
  RemoveFormatting,
  Strikethrough,
  Underline,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { FontSizeBox } from '../font-size-box.tsx';
import { ColorRow, SHAPE_FILL_PALETTE, toHexColor } from './tool-parts.tsx';
import { type Choice, ChoiceRow, SelectRow, ToolRow } from './tool-rows.tsx';

interface FormatProps {
  context: SingleContextMenu;
  send(action: ToolbarAction): void;
  /** The formats at the person's selection, as the frame last reported them. */
  formats?: FormattingState | null;
}

/**
 * The icons are hidden from screen readers, which get the label of each choice instead.
 */
const ICON = { size: 17, 'aria-hidden': true } as const;

/** For the words that are selected. */
export function WordFormats({ context, send, formats }: FormatProps): ReactNode {
  const { t } = useTranslation();
  const { computedStyles: styles = {} } = context;
  // Both properties may hold several words, such as 'underline line-through', so the tests below
  // look for a part and not for the whole.
  const line = styles.textDecorationLine ?? styles.textDecoration ?? '';
  // Outside documents the frame can't say what the selected words are like: there the element's look is the start.
  const before = formats?.doc
    ? formats
    : {
        bold: Number(styles.fontWeight) >= 600,
        italic: styles.fontStyle === 'italic',
        underline: line.includes('underline'),
        strikethrough: line.includes('line-through'),
      };
  // The formats clicked an odd number of times. For an element with a weight of 700, bold starts
  // as pressed; a click puts 'bold' in here and the button shows as off, and a second click takes
  // it out again.
  const [changed, setChanged] = useState<readonly string[]>([]);
  const toggle = (id: 'bold' | 'italic' | 'underline' | 'strikethrough', icon: ReactNode): Choice => ({
    id,
    label: t(`format.${id}`),
    icon,
    pressed: before[id] !== changed.includes(id),
    onClick: () => {
      send({ command: id });
      // Works from the latest list and not from the one of this render, so two quick clicks both
      // count.
      setChanged((ids) => (ids.includes(id) ? ids.filter((each) => each !== id) : [...ids, id]));
    },
  });
  const clear: Choice = {
    id: 'clear',
    label: t('format.clear'),
    icon: <RemoveFormatting {...ICON} />,
    onClick: () => send({ command: 'removeFormat' }),
  };
  return (
    <>
      <ChoiceRow
        label={t('format.textLook')}
        choices={[
          toggle('bold', <Bold {...ICON} />),
          toggle('italic', <Italic {...ICON} />),
          toggle('underline', <Underline {...ICON} />),
          toggle('strikethrough', <Strikethrough {...ICON} />),
          clear,
        ]}
      />
      <ToolRow label={t('format.fontSize')}>
        <FontSizeBox
          label={t('format.fontSize')}
          onApply={(size) => send({ command: 'fontSize', value: `${size}px` })}
        />
      </ToolRow>
      <ToolRow label={t('format.textColor')}>
        <ColorRow
          mode="text"
          label={t('format.textColor')}
          color={toHexColor(formats?.foreColor ?? styles.color)}
          onPick={(value) => send({ command: 'foreColor', value })}
        />
      </ToolRow>
      <ToolRow label={t('format.highlight')}>
        <ColorRow
          mode="highlight"
          label={t('format.highlight')}
          color={toHexColor(formats?.doc?.highlight)}
          canBeNone
          onPick={(value) => send({ command: 'backColor', value })}
        />
      </ToolRow>
    </>
  );
}

const BLOCK_STYLES = ['p', 'h1', 'h2', 'h3', 'blockquote', 'pre'];
/**
 * Offered ahead of the others, but only while the frame reports on a document.
 */
const DOC_STYLES = ['title', 'subtitle'];
/**
 * Wider than the styles on offer: h4 to h6 get the row too, and their own tag is then added to the
 * options.
 */
const BLOCKS = /^(p|h[1-6]|blockquote|pre)$/;

/** For a paragraph or a heading as a whole. `hasCaret`: the person writes in it. */
export function BlockFormats({
  context,
  send,
  formats,
  hasCaret,
}: FormatProps & { hasCaret: boolean }): ReactNode {
  const { t } = useTranslation();
  // The DOM gives the tag names of HTML elements in capitals, while BLOCKS and the styles are in
  // small letters.
  const tag = context.tagName.toLowerCase();
  const isDocument = formats?.doc !== undefined;
  // A named style goes before the tag: a `p` with the style 'title' is shown as a title. Whether
  // the row is there at all is still decided by the tag.
  const style = context.attributes['data-lx-style'] ?? tag;
  const offered = [...(isDocument ? DOC_STYLES : []), ...BLOCK_STYLES];
  // The present style must be among the options, or the row would have a value that none of them
  // matches. An h5 gives 'h5', 'p', 'h1' and so on.
  const options = offered.includes(style) ? offered : [style, ...offered];
  return (
    <>
      {BLOCKS.test(tag) && (
        <SelectRow
          label={t('format.blockStyle')}
          value={style}
          testId="tool-block-style"
          options={options.map((value) => ({ value, label: t(`format.blockStyle.${value}`) }))}
          onPick={(value) => send({ command: 'setBlockType', value, target: context.cssSelector })}
        />
      )}
      {hasCaret && <AlignAndList context={context} send={send} formats={formats} />}
    </>
  );
}

/**
 * Shown only while the person writes in the block. The actions name no element, unlike the block
 * style, which is sent with the selector of its target.
 */
function AlignAndList({ context, send, formats }: FormatProps): ReactNode {
  const { t } = useTranslation();
  // What the frame reports for a document goes first; elsewhere the computed style of the element
  // stands in.
  const side = formats?.doc?.align ?? context.computedStyles?.textAlign;
  // Known for documents only. Elsewhere it is undefined, and none of the list buttons shows as
  // pressed.
  const list = formats?.doc?.list;
  // Builds the choices for lists as well. The id picks the label and the command is what is sent,
  // since the two have different names: 'alignLeft' sends 'justifyLeft'.
  const align = (id: string, command: CommandName, isOn: boolean, icon: ReactNode): Choice => ({
    id,
    label: t(`format.${id}`),
    icon,
    pressed: isOn,
    onClick: () => send({ command }),
  });
  return (
    <>
      <ChoiceRow
        label={t('format.align')}
        choices={[
          align('alignLeft', 'justifyLeft', side === 'left' || side === 'start', <AlignLeft {...ICON} />),
          align('alignCenter', 'justifyCenter', side === 'center', <AlignCenter {...ICON} />),
          align('alignRight', 'justifyRight', side === 'right' || side === 'end', <AlignRight {...ICON} />),
          align('alignJustify', 'justifyFull', side === 'justify', <AlignJustify {...ICON} />),
        ]}
      />
      <ChoiceRow
        label={t('format.list')}
        choices={[
          align('bulletList', 'insertUnorderedList', list === 'ul', <List {...ICON} />),
          align('numberedList', 'insertOrderedList', list === 'ol', <ListOrdered {...ICON} />),
          align('checklist', 'insertChecklist', list === 'check', <ListChecks {...ICON} />),
        ]}
      />
    </>
  );
}

const WIDTHS = [0, 1, 2, 3, 4, 6, 8];
const CORNERS = [0, 4, 8, 12, 16, 24, 48];

/** For an element as a box. */
export function BoxFormats({ context, send }: FormatProps): ReactNode {
  const { t } = useTranslation();
  // Goes with each action below, so that the box of this card is changed and not whatever is
  // selected at the time.
  const { cssSelector: target } = context;
  // A fill among the styles is what marks a drawn shape. Shapes get their own palette and no row
  // for corners.
  const isShape = context.computedStyles?.shapeFill !== undefined;
  const styles = lookOf(context.computedStyles ?? {});
  // The style is asked before the width, because a shape without a stroke may still report a
  // stroke width: 'none' with 2px counts as 0. At 0 no border colour is shown either.
  const width = styles.borderStyle === 'none' ? 0 : pixels(styles.borderWidth);
  // Adds the present figure to those on offer so that the row can show it: 5 goes between 4 and 6.
  // The Set drops it again where it is on offer already, as two options would otherwise have the
  // same value.
  const figures = (offered: number[], now: number) =>
    [...new Set([...offered, now])]
      .sort((a, b) => a - b)
      .map((count) => ({ value: String(count), label: t('format.pixels', { count }) }));
  // Is 0 for a shape, as `lookOf` hands on no radius; the row for corners is left out then.
  const radius = pixels(styles.borderRadius);
  const showsGround = !/^(img|video|iframe)$/i.test(context.tagName);
  return (
    <>
      {showsGround && (
        <ToolRow label={t('format.fill')}>
          <ColorRow
            mode="fill"
            palette={isShape ? SHAPE_FILL_PALETTE : undefined}
            label={t('format.fill')}
            color={toHexColor(styles.backgroundColor)}
            canBeNone
            onPick={(value) => send({ command: 'fillColor', value, target })}
          />
        </ToolRow>
      )}
      <ToolRow label={t('format.borderColor')}>
        <ColorRow
          mode="border"
          label={t('format.borderColor')}
          color={width ? toHexColor(styles.borderColor) : null}
          onPick={(value) => send({ command: 'borderColor', value, target })}
        />
      </ToolRow>
      <SelectRow
        label={t('format.borderWidth')}
        name={t('format.width')}
        value={String(width)}
        options={figures(WIDTHS, width)}
        onPick={(value) => send({ command: 'borderWidth', value: `${value}px`, target })}
      />
      {!isShape && (
        <SelectRow
          label={t('format.corners')}
          value={String(radius)}
          options={figures(CORNERS, radius)}
          onPick={(value) => send({ command: 'borderRadius', value: `${value}px`, target })}
        />
      )}
    </>
  );
}

/** A drawn shape has its ground and its border from its outline. */
function lookOf(styles: Partial<Record<string, string>>): Partial<Record<string, string>> {
  // Anything but a shape keeps its styles as they are.
  if (styles.shapeFill === undefined) return styles;
  // Puts the outline into the names that a box uses, so BoxFormats reads both in the same way. A
  // shape that is only an outline counts as transparent, whatever its fill says.
  return {
    backgroundColor: styles.shapeOutlineOnly ? 'transparent' : styles.shapeFill,
    borderColor: styles.shapeStroke,
    borderWidth: styles.shapeStrokeWidth,
    borderStyle: styles.shapeStroke === 'none' ? 'none' : 'solid',
  };
}

function pixels(length: string | undefined): number {
  // Rounds to whole pixels: '1.5px' gives 2. A missing length is parsed as an empty text, which
  // gives NaN and then 0.
  return Math.round(Number.parseFloat(length ?? '')) || 0;
}
