// The column beside a slide deck: every slide as a small picture, what can be done with it, and the way to present. It is
// drawn from the shell's copy of the page; the page's frame carries each change out.

import { Import, LayoutTemplate, Plus } from 'lucide-react';
import {
  type ClipboardEvent,
  type DragEvent,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { keyOf } from '#shared/frame/key-of.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { SKIP_ATTR, SLIDE_LAYOUTS, type SlideOperations } from '#shared/page/slide-operations.ts';
import { fold } from '#shared/text/fold.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { useMedia } from '../../core/kit/media-query.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { NAMED_BAR_ATTR } from '../menus/bar-items.ts';
import { RailSearchButton } from '../shell-frame/rail-search-button.tsx';
import { returnKeyboard } from '../view/keyboard-return.ts';
import { letterOf } from '../view/page-presses.ts';
import { typeInPage } from '../view/type-in-page.ts';
import { type PopupPoint, useClampedToViewport } from './clamped-popup.ts';
import { type ApplyDesign, DeckTemplates, type DesignPieces } from './deck-templates.tsx';
import { DeckImportSlides } from './import-slides.tsx';
import { LayoutPicker } from './layout-picker.tsx';
import { LookPicker } from './look-picker.tsx';
import { parseDeck, slideCommentCounts, slideLooks, slidesFromClip } from './parsed-deck.ts';
import { PresentButton } from './present-button.tsx';
import { PopupLayer, RailTool } from './rail-pieces.tsx';
import { SlideActions } from './slide-actions.tsx';
import { clipboardHtml, copiedSlide, copySlide } from './slide-clipboard.ts';
import { useSlideDrag } from './slide-drag.ts';
import { SlideMenu, useOutsidePress } from './slide-menu.tsx';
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
  files?(): readonly string[];
  /** Without it, no designs are offered. */
  onApplyTemplate?: ApplyDesign;
  designPieces?: DesignPieces;
}

/** Others may move and delete slides at any time, so a slide is remembered by its key. */
type Popup = PopupPoint & { kind: 'menu' | 'layout' | 'look'; slide: string };

/** On a narrower window the slides lie in a row below the page. */
const ROW_MEDIA = '(max-width: 767px)';
const WIDTH = 160;
const ROW_WIDTH = 112;
/** A page takes no longer to show a slide where it was moved. */
const MOVED_WITHIN_MS = 2000;
const NO_ANCHORS: readonly string[] = [];
const noFiles = () => [];
const NO_SLIDE = document.createElement('section');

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
  const keyAt = (index: number) => elementIdOf(deck.slides[index] ?? NO_SLIDE) ?? `#${index}`;
  const placeOf = (key: string) => deck.slides.findIndex((_, index) => keyAt(index) === key);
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
  const [opened, setPopup] = useState<Popup | null>(null);
  const place = opened ? placeOf(opened.slide) : -1;
  const popup = opened && place >= 0 ? { ...opened, index: place } : null;
  useEffect(() => {
    if (opened && place < 0) setPopup(null);
  }, [opened, place]);
  const dragged = useRef('');
  const latestKeyAt = useRef(keyAt);
  latestKeyAt.current = keyAt;
  const [popupFrame, setPopupFrame] = useState<HTMLElement | null>(null);
  const [panel, setPanel] = useState<'import' | 'templates' | null>(props.offersTemplates ? 'templates' : null);
  const [query, setQuery] = useState<string | null>(null);
  const drag = useSlideDrag(list, isRow, (was, to) => {
    const from = placeOf(dragged.current);
    const gap = to >= was ? to + 1 : to;
    if (from >= 0) onOp('move', from, gap > from ? gap - 1 : gap);
  });
  const startDrag = useRef((index: number, event: DragEvent | null) => {
    if (event) dragged.current = latestKeyAt.current(index);
    drag.start(index, event);
  }).current;
  const at = useClampedToViewport(popup && opened, popupFrame);
  const close = useRef(() => setPopup(null)).current;
  useOutsidePress(popup?.kind === 'menu' ? null : popupFrame, close);

  const found = useMemo(() => {
    const wanted = fold(query?.trim());
    if (!wanted) return null;
    return deck.slides.map((slide) => fold(slideWords(slide)).includes(wanted));
  }, [deck, query]);

  // The slide on stage is always in sight; a new one has its tile a moment later.
  const isThere = active < deck.slides.length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a tile that comes later is scrolled to then.
  useEffect(() => {
    const tile = list.current?.querySelector(`[data-slide="${active}"]`);
    tile?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [active, isThere]);

  const tileOf = (index: number) => list.current?.querySelector<HTMLElement>(`[data-slide="${index}"]`);
  /** The keyboard is at the new place of a slide that was moved before the page has it there. */
  const moved = useRef<{ key: string; to: number; at: number } | null>(null);
  const focusTile = (index: number) => tileOf(index)?.focus({ preventScroll: true });
  const go = (index: number) => {
    if (index < 0 || index >= deck.slides.length) return;
    moved.current = null;
    onOp('goto', index);
    focusTile(index);
  };
  const move = (from: number, to: number) => {
    if (to < 0 || to >= deck.slides.length) return;
    onOp('move', from, to);
    focusTile(to);
    moved.current = { key: keyAt(from), to, at: performance.now() };
  };
  /** The slide that is meant by keys on a tile. */
  const meantAt = (tile: number) => {
    const last = moved.current;
    const isOnItsWay = last?.to === tile && performance.now() - last.at < MOVED_WITHIN_MS;
    const place = isOnItsWay ? placeOf(last.key) : -1;
    return place < 0 ? tile : place;
  };
  const paste = async (index: number) => {
    const markup = slidesFromClip(await clipboardHtml());
    if (markup) onOp('paste', index + 1, markup);
  };
  const openAt = (kind: Popup['kind'], index: number, at: Element) => {
    const box = at.getBoundingClientRect();
    setPopup({ kind, slide: keyAt(index), x: box.right + 8, y: box.top });
  };

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const tile = Number((event.target as Element).closest('[data-slide]')?.getAttribute('data-slide') ?? -1);
    if (tile < 0) return;
    const index = meantAt(tile);
    const isMod = event.ctrlKey || event.metaKey;
    const by = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }[event.key];
    if (by && event.altKey && canEdit) move(index, tile + by);
    else if (by && !isMod) go(tile + by);
    else if (event.key === 'Home') go(0);
    else if (event.key === 'End') go(deck.slides.length - 1);
    else if (canEdit && /^(?:Delete|Backspace)$/.test(event.key)) onOp('delete', index);
    else if (canEdit && isMod && commandLetter(event) === 'd') onOp('duplicate', index);
    else if (canEdit && isMod && commandLetter(event) === 'z')
      props.onHistory?.(event.shiftKey ? 'redo' : 'undo');
    else if (canEdit && isMod && commandLetter(event) === 'y') props.onHistory?.('redo');
    else if (event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey)) {
      openAt('menu', index, event.target as Element);
    } else if (isMade.current && letterOf(event.nativeEvent).trim()) typeInPage([letterOf(event.nativeEvent)]);
    else return;
    event.preventDefault();
    event.stopPropagation();
  };
  const dressed = (slide: Element) => dressedSlide(slide, deck, styles, baseUrl, '');
  const onCopy = (event: ClipboardEvent) => {
    const slide = deck.slides[active];
    if (!slide || !getSelection()?.isCollapsed) return;
    event.preventDefault();
    event.clipboardData.setData('text/html', copiedSlide(slide, baseUrl, dressed(slide)));
    event.clipboardData.setData('text/plain', slideWords(slide));
  };
  const onPaste = (event: ClipboardEvent) => {
    const markup = canEdit && slidesFromClip(event.clipboardData.getData('text/html'));
    if (!markup) return;
    event.preventDefault();
    onOp('paste', active + 1, markup);
  };

  const popupStyle = { ...(at ?? { left: 0, top: 0 }), visibility: at ? undefined : ('hidden' as const) };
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
      {query !== null && (
        <input
          ref={takeFocus}
          className="ds-field dk-search"
          type="search"
          aria-label={t('deck.search')}
          placeholder={t('deck.search')}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          onKeyDown={(event) => {
            if (keyOf(event) !== 'Escape') return;
            setQuery(null);
            returnKeyboard();
          }}
        />
      )}
      <ol
        ref={list}
        className="dk-slides"
        aria-label={t('deck.slides')}
        onKeyDown={onKeyDown}
        onCopy={onCopy}
        onPaste={onPaste}
        onDragOver={drag.over}
        onDrop={drag.drop}
        onClick={(event) => {
          const tile = (event.target as Element).closest('[data-slide]');
          if (tile) go(Number(tile.getAttribute('data-slide')));
        }}
        onContextMenu={(event) => {
          const tile = (event.target as Element).closest('[data-index]');
          if (!tile) return;
          event.preventDefault();
          setPopup({
            kind: 'menu',
            slide: keyAt(Number(tile.getAttribute('data-index'))),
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
              isSkipped={slide.hasAttribute(SKIP_ATTR)}
              comments={comments[index] ?? 0}
              canMove={canEdit}
              dropMark={drag.markAt(index)}
              onDrag={startDrag}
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
            aria-expanded={popup?.kind === 'layout'}
            title={t('deck.add')}
            onClick={(event) => openAt('layout', active, event.currentTarget)}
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
      {popup?.kind === 'menu' && (
        <SlideMenu label={t('deck.menuOf', { count: popup.index + 1 })} at={popup} onClose={close}>
          <SlideActions
            index={popup.index}
            count={deck.slides.length}
            isSkipped={Boolean(deck.slides[popup.index]?.hasAttribute(SKIP_ATTR))}
            canEdit={canEdit}
            hasLooks={looks.length > 1}
            onOp={(kind, index, value) => {
              onOp(kind, index, value);
              if (kind === 'duplicate') writeInNew();
            }}
            onMove={(to) => move(popup.index, to)}
            onCopy={() => {
              const slide = deck.slides[popup.index];
              void copySlide(slide, baseUrl, slide && dressed(slide));
            }}
            onPaste={() => void paste(popup.index)}
            onOpen={(kind) => opened && setPopup({ ...opened, kind })}
            onClose={close}
          />
        </SlideMenu>
      )}
      {popup?.kind === 'layout' && (
        <PopupLayer onClose={close}>
          <LayoutPicker
            ref={setPopupFrame}
            title={t('deck.add')}
            layouts={SLIDE_LAYOUTS}
            labelOf={(id) => t(`deck.layout.${id}`)}
            dir={deck.htmlAttrs.find(([name]) => name === 'dir')?.[1]}
            style={popupStyle}
            onPick={(id) => {
              close();
              onOp('add', popup.index + 1, id);
              writeInNew();
            }}
          />
        </PopupLayer>
      )}
      {popup?.kind === 'look' && (
        <PopupLayer onClose={close}>
          <LookPicker
            ref={setPopupFrame}
            title={t('deck.look')}
            labelOf={(number) => t('deck.lookNumber', { count: number })}
            deck={deck}
            looks={looks}
            index={popup.index}
            styles={styles}
            baseUrl={baseUrl}
            style={popupStyle}
            onPick={(klass) => {
              onOp('restyle', popup.index, klass);
              close();
            }}
          />
        </PopupLayer>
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

/** One function for all times: another one would take the focus back with each change of the deck. */
function takeFocus(field: HTMLElement | null): void {
  field?.focus();
}

function titleOf(slide: Element): string {
  const heading = slide.querySelector('h1, h2, h3')?.textContent ?? '';
  return oneLine(heading).slice(0, 80);
}
