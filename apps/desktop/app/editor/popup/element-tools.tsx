// The tools that the card over the page has for one kind of element: beside the formats these are its source, its
// set-up, its rows and columns. A tool whose screen isn't there yet has no callback here, and isn't drawn.
import { Group, ImagePlus, Images, LayoutGrid, Link, Ungroup } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import type {
  ContextMenuContext,
  MultiContextMenu,
  SingleContextMenu,
} from '#shared/frame/element-selection.ts';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { MenuAction } from '../frame/menu-actions.ts';
import { sendFromPress } from '../view/keyboard-return.ts';
import { ArrangeTools, isPlaced } from './tools/arrange-tools.tsx';
import { OptionsEditor, RequiredSwitch } from './tools/field-tools.tsx';
import { BlockFormats, BoxFormats, WordFormats } from './tools/format-tools.tsx';
import { aboutPicture } from './tools/shown-picture.ts';
import { CellLook, GridFilter, TableShape } from './tools/table-tools.tsx';
import { ensureToolPartsStyles } from './tools/tool-parts.tsx';
import { ActionRow, ToolRow } from './tools/tool-rows.tsx';

/**
 * `toolbar` helps decide in hasElementTools whether there is a section at all. ElementTools is
 * given just `barHostsFormat`, which leaves out the formats but not the tools for tables or
 * groups.
 */
export interface ToolFeatures {
  /** Format tools are on at all. */
  toolbar: boolean;
  /** The bar above the page has the formats already. */
  barHostsFormat?: boolean;
}

/** Whether the card has a section of tools for what it is about. */
export function hasElementTools(context: ContextMenuContext, features: ToolFeatures): boolean {
  // Asked before `multi`, because being placed is the one thing that gives several elements a
  // section; SeveralTools has nothing but the arranging tools.
  if (isPlaced(context)) return true;
  if (context.multi) return false;
  if (isMedia(context)) return true;
  // With the toolbar on and no bar above the page, a plain paragraph is enough for a section. With
  // the bar, it needs grouping, a table cell or one of the cases below.
  if (features.toolbar) {
    if (context.groupable || context.ungroupable || context.tableCell) return true;
    if (!features.barHostsFormat) return true;
  }
  const { attributes } = context;
  // `in` accepts the line attribute with an empty value too, while the card attribute must be
  // exactly `gallery`.
  if ('data-lx-line' in attributes || attributes['data-lumivex-card'] === 'gallery') return true;
  // A control keeps its section even with the toolbar off, for tools such as its required switch
  // or its options.
  return isControl(context);
}

/**
 * The optional callbacks also decide what is drawn: a row whose callback is undefined is left out.
 * The card uses this to hide what `offers` refuses.
 */
export interface ElementToolsProps {
  context: SingleContextMenu;
  barHostsFormat?: boolean;
  /** What the frame last said about the formats at the caret. */
  formats?: FormattingState | null;
  /** Words are selected, and the formats are for them. */
  hasWords?: boolean;
  onClose(): void;
  onToolbarAction(action: ToolbarAction): void;
  /** `offers` tells which actions have a screen to go to. */
  onAIAction(action: MenuAction, context: ContextMenuContext): void;
  offers(action: MenuAction): boolean;
  onAIPromptRun?(prompt: string): void;
  /**
   * The card passes this only for an element that sends a form, so other buttons have no such row.
   */
  onConfigureRedirect?(context: SingleContextMenu): void;
  onImageRegen?(context: SingleContextMenu): void;
  onToggleRequired?(context: SingleContextMenu, required: boolean): void;
  onUpdateOptions?(options: string[], context: SingleContextMenu): void;
}

/**
 * Stacks the sections in a fixed order. Most get all the props and decide for themselves whether
 * they have something to draw, so an element can show several of them or none.
 */
export function ElementTools(props: ElementToolsProps): ReactNode {
  const { context, barHostsFormat = false, onToolbarAction: send, onClose } = props;
  ensureToolPartsStyles();
  // CellLook below is keyed by the cell's selector, so it is mounted afresh for another cell and
  // carries no state over from the last one.
  const cell = context.tableCell;
  return (
    <div className="lxp-tools" data-testid="element-tools">
      <SourceTools {...props} />
      {cell && (
        <>
          <TableShape cell={cell} send={send} />
          <CellLook key={cell.cellSelector} cell={cell} send={send} />
          <GridFilter cell={cell} send={send} onClose={onClose} />
        </>
      )}
      {!barHostsFormat && <Formats {...props} />}
      {context.textMenu?.groups.includes('spacing') && <FirstLineIndent {...props} />}
      <ArrangeTools context={context} send={send} />
      <ObjectTools {...props} />
    </div>
  );
}

/** For several elements at once. */
export function SeveralTools({ context, onToolbarAction: send }: SeveralToolsProps): ReactNode {
  // Both kinds of section ask for the shared styles on each render, since either can be the first
  // one shown.
  ensureToolPartsStyles();
  return (
    <div className="lxp-tools" data-testid="element-tools">
      <ArrangeTools context={context} send={send} />
    </div>
  );
}

interface SeveralToolsProps {
  context: MultiContextMenu;
  onToolbarAction(action: ToolbarAction): void;
}

/** Where a picture or a film comes from, and what a gallery shows. */
function SourceTools({ context: about, offers, onAIAction, onImageRegen }: ElementToolsProps): ReactNode {
  const { t } = useTranslation();
  // The rows test and send this context instead of the selected element's, so an action goes to
  // whatever aboutPicture finds. The memo keeps it the same object while the selection is the
  // same.
  const context = useMemo(() => aboutPicture(about), [about]);
  const isGallery = context.attributes['data-lumivex-card'] === 'gallery';
  return (
    <>
      {isMedia(context) && offers('edit-source-gallery') && (
        <ActionRow
          label={t('contextMenu.replaceSource')}
          icon={<Images size={18} />}
          testId="tool-replace-source"
          onClick={() => onAIAction('edit-source-gallery', context)}
        />
      )}
      {isGallery && offers('gallery-config-open') && (
        <ActionRow
          label={t('contextMenu.galleryOptions')}
          icon={<LayoutGrid size={18} />}
          testId="tool-gallery"
          onClick={() => onAIAction('gallery-config-open', context)}
        />
      )}
      {tagOf(context) === 'img' && onImageRegen && (
        <ActionRow
          label={t('contextMenu.drawAgain')}
          icon={<ImagePlus size={18} />}
          testId="tool-draw-again"
          onClick={() => onImageRegen(context)}
        />
      )}
    </>
  );
}

function Formats({ context, formats, hasWords = false, onToolbarAction }: ElementToolsProps): ReactNode {
  // Selected words win over the element's tag: a range inside an h1 gets the word formats, not
  // those for the block.
  const isRange = hasWords || context.selectionUnit === 'range';
  const isBlock = /^(p|h[1-6]|li|blockquote|pre|dt|dd|figcaption|td|th)$/.test(tagOf(context));
  const writing = formats?.editing;
  // The caret is in this element when its selector begins with that of the one being edited: `main
  // > h1` matches itself and `main > h1 > b`. The check for undefined is needed, as startsWith
  // would otherwise look for that word.
  const hasCaret = writing !== undefined && context.cssSelector.startsWith(writing);
  /** Whoever was writing goes on with it, which closes the card. */
  const send = (action: ToolbarAction) => {
    // sendFromPress wraps the call just when someone is writing in this element; in other cases
    // there is no caret to go back to, and the action is sent directly.
    if (hasCaret) sendFromPress(() => onToolbarAction(action));
    else onToolbarAction(action);
  };
  if (isRange) return <WordFormats context={context} send={send} formats={formats} />;
  // A line has no ground and no border; how it looks stands among what is placed.
  if ('data-lx-line' in context.attributes) return null;
  // A paragraph without the caret gets both groups, with the caret only the block formats. A div
  // gets only the box formats. A table cell gets no box formats, since CellLook is drawn for it.
  return (
    <>
      {isBlock && <BlockFormats context={context} send={send} formats={formats} hasCaret={hasCaret} />}
      {!(isBlock && hasCaret) && !context.tableCell && <BoxFormats context={context} send={send} />}
    </>
  );
}

/**
 * Each name is the value sent, the end of two translation keys and the key of a drawing in
 * IndentedLines. A new one needs all of these; the order is that of the buttons.
 */
const INDENTS = ['none', 'first', 'hanging'] as const;

function FirstLineIndent({ context, onToolbarAction, onClose }: ElementToolsProps): ReactNode {
  const { t } = useTranslation();
  return (
    <ToolRow label={t('format.firstLineIndent')}>
      <div className="lxp-choices" role="group" aria-label={t('format.firstLineIndent')}>
        {INDENTS.map((kind) => (
          <button
            key={kind}
            type="button"
            className="tp-ib"
            title={t(`format.firstLine.${kind}`)}
            aria-label={t(`format.firstLine.${kind}`)}
            onClick={() => {
              // The target is named, because the choice is for this element as a whole and not for
              // what is selected in it.
              onToolbarAction({ command: 'setFirstLineIndent', value: kind, target: context.cssSelector });
              onClose();
            }}
          >
            <IndentedLines kind={kind} />
          </button>
        ))}
      </div>
    </ToolRow>
  );
}

function IndentedLines({ kind }: { kind: (typeof INDENTS)[number] }): ReactNode {
  // The numbers are where the three lines begin from the left; they all end at 16. Their heights
  // are 4.5, 9 and 13.5, so `first` draws 7, 2, 2 as an indented line over two full ones.
  const starts = { none: [2, 2, 2], first: [7, 2, 2], hanging: [2, 7, 7] }[kind];
  return (
    <svg width="18" height="18" viewBox="0 0 18 18" stroke="currentColor" strokeWidth="1.6" aria-hidden="true">
      {starts.map((start, line) => (
        <path key={line} d={`M${start} ${4.5 + line * 4.5}H16`} strokeLinecap="round" />
      ))}
    </svg>
  );
}

/** For grouped elements and for controls. */
function ObjectTools(props: ElementToolsProps): ReactNode {
  const { context, onToolbarAction, onClose, onConfigureRedirect, onToggleRequired, onUpdateOptions } = props;
  const { t } = useTranslation();
  const tag = tagOf(context);
  // Buttons are left out because they have nothing to fill in. A select counts, so it can show
  // both the switch and the options.
  const isField = isControl(context) && tag !== 'button';
  // Makes a click handler for either command. The action names no target, so the receiver has to
  // know what is selected; the card closes after it is sent.
  const group = (command: CommandName) => () => {
    onToolbarAction({ command });
    onClose();
  };
  return (
    <>
      {context.groupable && (
        <ActionRow label={t('contextMenu.group')} icon={<Group size={18} />} onClick={group('groupElements')} />
      )}
      {context.ungroupable && (
        <ActionRow
          label={t('contextMenu.ungroup')}
          icon={<Ungroup size={18} />}
          onClick={group('ungroupElement')}
        />
      )}
      {tag === 'button' && onConfigureRedirect && (
        <ActionRow
          label={t('contextMenu.redirect')}
          icon={<Link size={18} />}
          onClick={() => onConfigureRedirect(context)}
        />
      )}
      {isField && onToggleRequired && (
        <RequiredSwitch
          context={context}
          onToggleRequired={(required) => onToggleRequired(context, required)}
        />
      )}
      {tag === 'select' && onUpdateOptions && (
        <OptionsEditor
          context={context}
          onUpdateOptions={(options) => {
            // New options end the work with the card, so it closes after they are sent. The
            // required switch doesn't close it.
            onUpdateOptions(options, context);
            onClose();
          }}
        />
      )}
    </>
  );
}

/**
 * Besides the tags, either data attribute is enough, so a div that carries one is media too.
 * hasElementTools asks about the selected element, SourceTools about the picture found for it.
 */
function isMedia(context: SingleContextMenu): boolean {
  const { attributes } = context;
  return (
    /^(img|video|audio|iframe)$/.test(tagOf(context)) ||
    'data-veskarune-embed' in attributes ||
    'data-veskarune-audio' in attributes
  );
}

function isControl(context: SingleContextMenu): boolean {
  return /^(button|select|input|textarea)$/.test(tagOf(context));
}

function tagOf(context: SingleContextMenu): string {
  // The DOM gives tag names of HTML elements in capitals, while the patterns and comparisons here
  // are in small letters.
  return context.tagName.toLowerCase();
}
