// The column beside a slide deck: every slide as a small picture, what can be done with it, and the way to present. It is
// drawn from the shell's copy of the page; the page's frame carries each change out.

import { Import, LayoutTemplate, Plus } from 'lucide-react';
import { type ClipboardEvent, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { SKIP_ATTR, type SlideOperations } from '#shared/page/slide-operations.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { useMedia } from '../../core/kit/media-query.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { NAMED_BAR_ATTR } from '../menus/bar-items.ts';
import { RailSearchButton } from '../shell-frame/rail-search-button.tsx';
import { typeInPage } from '../view/type-in-page.ts';
import type { PopupPoint } from './clamped-popup.ts';
import { type ApplyDesign, DeckTemplates, type DesignPieces } from './deck-templates.tsx';
import { DeckImportSlides } from './import-slides.tsx';
import {
  parseDeck,
  slideCommentCounts,
  slideKey,
  slideLooks,
  slidesFromClip,
  slideWithKey,
} from './parsed-deck.ts';
import { PresentButton } from './present-button.tsx';
import { RailTool } from './rail-pieces.tsx';
import { copiedSlide } from './slide-clipboard.ts';
import { useDeckDrag } from './slide-drag.ts';
import { pressOnSlide } from './slide-keys.ts';
import { SlidePopup, type SlidePopupKind } from './slide-popup.tsx';
import { SlideSearchField, slidesThatSay } from './slide-search.tsx';
import { useSlideSteps } from './slide-steps.ts';
import { useShadowStyles } from './slide-styles.ts';
import { slideWords } from './slide-text.ts';
import { SlideTile } from './slide-tile.tsx';
import { dressedSlide } from './worn-styles.ts';
import './deck-rail.css';

/** `id` is the element id of the slide that stands at the index. */
export type OnSlideOp = <K extends keyof SlideOperations>(
  kind: K,
  index: number,
  value?: SlideOperations[K],
  id?: string,
) => void;

export interface DeckRailProps {
  /** The page's text as the shell has it. */
  content: string;
  /** The page's address, for what it names by relative ones. */
  baseUrl: string;
  /** The slide on stage. */
  active: number;
  canEdit: boolean;
  /** The ids of the elements that comments are anchored to. */
  commentAnchors?: readonly string[];
  /** Designs are offered at once: the deck is new. */
  offersTemplates?: boolean;
  onOp: OnSlideOp;
  onPresent(): void;
  /** Takes the last change of the page back, or makes it again. */
  onHistory?(way: 'undo' | 'redo'): void;
  /** Buttons of the tools that stand beside the page while the deck is edited. */
  tools?: ReactNode;
  /** The paths of the workspace's files, among which other decks are found by their names. */
  files?(): readonly string[] | Promise<readonly string[]>;
  /** Without it, no designs are offered. */
  onApplyTemplate?: ApplyDesign;
  designPieces?: DesignPieces;
}

/** `slide` is the key of the slide that it is about. */
type Popup = PopupPoint & { kind: SlidePopupKind; slide: string };

/** On a narrower window the slides lie in a row below the page. */
const ROW_MEDIA = '(max-width: 767px)';
const WIDTH = 160;
const ROW_WIDTH = 112;
const NO_ANCHORS: readonly string[] = [];
const noFiles = () => [];

export function DeckRail(props: DeckRailProps): ReactNode {
  const { content, baseUrl, active, canEdit, commentAnchors = NO_ANCHORS } = props;
  const { t } = useTranslation();
  const deck = useMemo(() => parseDeck(content), [content]);
  const styles = useShadowStyles(deck.head);
  const comments = useMemo(() => slideCommentCounts(deck.slides, commentAnchors), [deck, commentAnchors]);
  const looks = useMemo(() => slideLooks(deck.slides), [deck]);
  const rail = useRef<HTMLElement>(null);
  const list = useRef<HTMLOListElement>(null);
  const isRow = useMedia(ROW_MEDIA);
  /** The slide on stage was made a moment ago, and its title is open. */
  const isMade = useRef(false);
  const onOp: OnSlideOp = (kind, index, value) => {
    isMade.current = kind === 'add' || kind === 'duplicate';
    const id = deck.slides[index] && elementIdOf(deck.slides[index]);
    if (id) props.onOp(kind, index, value, id);
    else props.onOp(kind, index, value);
  };
  /** The keyboard waits here until the page has the slide: nothing that is typed at once lands in another one. */
  const writeInNew = () => {
    rail.current?.focus({ preventScroll: true });
    typeInPage();
  };
  const steps = useSlideSteps(deck, active, list, onOp);
  const drag = useDeckDrag(deck, list, isRow, (from, to) => onOp('move', from, to));

  const [popup, setPopup] = useState<Popup | null>(null);
  const popupIndex = popup ? slideWithKey(deck, popup.slide) : -1;
  useEffect(() => {
    if (popup && popupIndex < 0) setPopup(null);
  }, [popup, popupIndex]);
  const closePopup = useRef(() => setPopup(null)).current;
  const openBeside = (kind: SlidePopupKind, index: number, at: Element) => {
    const box = at.getBoundingClientRect();
    setPopup({ kind, slide: slideKey(deck, index), x: box.right + 8, y: box.top });
  };
  const [panel, setPanel] = useState<'import' | 'templates' | null>(props.offersTemplates ? 'templates' : null);
  const [query, setQuery] = useState<string | null>(null);
  const found = useMemo(() => slidesThatSay(deck.slides, query), [deck, query]);

  const tabStop = found?.[active] === false ? found.indexOf(true) : active;

  // The slide on stage is always in sight; a new one has its tile a moment later.
  const isThere = active < deck.slides.length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a tile that comes later is scrolled to then.
  useEffect(() => {
    const tile = list.current?.querySelector(`[data-slide="${active}"]`);
    tile?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [active, isThere]);

  const onCopy = (event: ClipboardEvent) => {
    const slide = deck.slides[steps.here()];
    if (!slide || !getSelection()?.isCollapsed) return;
    event.preventDefault();
    const dressed = dressedSlide(slide, deck, styles, baseUrl, '');
    event.clipboardData.setData('text/html', copiedSlide(slide, baseUrl, dressed));
    event.clipboardData.setData('text/plain', slideWords(slide));
  };
  const onPaste = (event: ClipboardEvent) => {
    const markup = canEdit && slidesFromClip(event.clipboardData.getData('text/html'));
    if (!markup) return;
    event.preventDefault();
    onOp('paste', steps.here() + 1, markup);
  };

  return (
    <aside ref={rail} className="dk-rail" tabIndex={-1} aria-label={t('deck.slides')} data-testid="deck-rail">
      <div className="dk-head" {...{ [NAMED_BAR_ATTR]: '' }}>
        <PresentButton label={t('deck.present')} title={t('deck.presentTitle')} onClick={props.onPresent} />
        <RailSearchButton
          open={query !== null}
          label={t('deck.search')}
          testId="deck-search"
          onToggle={() => setQuery(query === null ? '' : null)}
        />
      </div>
      {query !== null && <SlideSearchField query={query} onQuery={setQuery} />}
      <ol
        ref={list}
        className="dk-slides"
        aria-label={t('deck.slides')}
        onKeyDown={(event) =>
          pressOnSlide(event, {
            count: deck.slides.length,
            canEdit,
            isMade: isMade.current,
            steps,
            onOp,
            onHistory: props.onHistory,
            onMenu: (index, tile) => openBeside('menu', index, tile),
          })
        }
        onFocus={steps.onFocus}
        onBlur={steps.onBlur}
        onCopy={onCopy}
        onPaste={onPaste}
        onDragOver={drag.over}
        onDrop={drag.drop}
        onClick={(event) => {
          const tile = (event.target as Element).closest('[data-slide]');
          if (tile) steps.go(Number(tile.getAttribute('data-slide')));
        }}
        onContextMenu={(event) => {
          const tile = (event.target as Element).closest('[data-index]');
          if (!tile) return;
          event.preventDefault();
          setPopup({
            kind: 'menu',
            slide: slideKey(deck, Number(tile.getAttribute('data-index'))),
            x: event.clientX,
            y: event.clientY,
          });
        }}
      >
        {deck.slides.map((slide, index) =>
          found?.[index] === false ? null : (
            <SlideTile
              key={index}
              deck={deck}
              index={index}
              title={titleOf(slide)}
              width={isRow ? ROW_WIDTH : WIDTH}
              styles={styles}
              baseUrl={baseUrl}
              isActive={index === active}
              takesTab={index === tabStop}
              isSkipped={slide.hasAttribute(SKIP_ATTR)}
              comments={comments[index] ?? 0}
              canMove={canEdit}
              dropMark={drag.markAt(index)}
              onDrag={drag.start}
            />
          ),
        )}
        {found && !found.includes(true) && <li className="dk-none">{t('deck.searchNone')}</li>}
      </ol>
      {canEdit && props.tools && (
        <div className="dk-tools" {...{ [NAMED_BAR_ATTR]: '' }}>
          {props.tools}
        </div>
      )}
      {canEdit && (
        <div className="dk-foot" {...{ [NAMED_BAR_ATTR]: '' }}>
          <button
            type="button"
            className="dk-add"
            aria-haspopup="dialog"
            aria-expanded={popupIndex >= 0 && popup?.kind === 'layout'}
            title={t('deck.add')}
            onClick={(event) => openBeside('layout', active, event.currentTarget)}
          >
            <Plus size={16} aria-hidden="true" />
            <span className="dk-cut">{t('deck.add')}</span>
          </button>
          {props.onApplyTemplate && (
            <RailTool label={t('deck.templates')} onClick={() => setPanel('templates')}>
              <LayoutTemplate size={16} aria-hidden="true" />
            </RailTool>
          )}
          <RailTool label={t('deck.importTitle')} onClick={() => setPanel('import')}>
            <Import size={16} aria-hidden="true" />
          </RailTool>
        </div>
      )}
      {popup && popupIndex >= 0 && (
        <SlidePopup
          kind={popup.kind}
          index={popupIndex}
          at={popup}
          deck={deck}
          looks={looks}
          styles={styles}
          baseUrl={baseUrl}
          canEdit={canEdit}
          onOp={onOp}
          onMade={writeInNew}
          onMove={(to) => steps.move(popupIndex, to)}
          onOpen={(kind) => setPopup({ ...popup, kind })}
          onClose={closePopup}
        />
      )}
      {panel === 'import' && (
        <DeckImportSlides
          baseUrl={baseUrl}
          head={deck.head}
          files={props.files ?? noFiles}
          onClose={() => setPanel(null)}
          onImport={(markup) => onOp('paste', active + 1, markup)}
        />
      )}
      {panel === 'templates' && props.onApplyTemplate && props.designPieces && (
        <DeckTemplates
          content={props.content}
          pieces={props.designPieces}
          onClose={() => setPanel(null)}
          onApply={props.onApplyTemplate}
        />
      )}
    </aside>
  );
}

function titleOf(slide: Element): string {
  const heading = slide.querySelector('h1, h2, h3')?.textContent ?? '';
  return oneLine(heading).slice(0, 80);
}
