// The card over the page: what people do most with an element, a field in which they ask Vyr to change it, and the
// element's own tools. On a phone it is a sheet at the bottom.

import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { SAVE_ATTR } from '#shared/documents/form-markup.ts';
import type { ContextMenuContext } from '#shared/frame/element-selection.ts';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { focusables } from '../../core/kit/dialogs/focus.ts';
import { isPhone } from '../../core/kit/use-phone.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import type { MenuActions, SelectedWords } from '../frame/menu-actions.ts';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import { type AiSuggestion, suggestionKindOf, suggestionsFor } from './ai-suggestions.ts';
import { AskField, Suggestions } from './ask-vyr.tsx';
import { useBegunRequest } from './begun-request.ts';
import { type CardPlace, useCardPlace } from './card-place.ts';
import type { Point } from './card-placement.ts';
import { useDraggable } from './draggable.ts';
import { ElementScan } from './element-scan.tsx';
import { ElementTools, hasElementTools, SeveralTools, type ToolFeatures } from './element-tools.tsx';
import { quickChoices } from './menu-choices.tsx';
import { useMenuLife } from './menu-life.ts';
import { menuSubject } from './menu-subject.ts';
import { ensureElementPopupStyles } from './popup-styles.ts';
import { type MoreToggle, QuickActions } from './quick-actions.tsx';
import { friendlyName, friendlyTagSummary, humanizeSelector } from './selection-words.ts';
import { useSheetDrag } from './sheet-drag.ts';
import { movesElements } from './tools/arrange-tools.tsx';

export interface WebviewContextMenuProps {
  /**
   * One element or several, told apart by `multi`. Fields such as `cssSelector` may be read only
   * once `multi` is ruled out.
   */
  context: ContextMenuContext;
  actions: MenuActions;
  /**
   * Its `anchor` is also the box that the frame is drawn around; null means no frame.
   */
  place: CardPlace;
  /** Where the page's frame stood when the menu opened. */
  hostAtOpen: Point | null;
  features: ToolFeatures;
  /** There is someone to answer a request. */
  canAsk?: boolean;
  /** The page can be commented on. */
  canComment?: boolean;
  formats?: FormattingState | null;
  /** What is selected on the page, when the menu is about words. */
  words?: SelectedWords | null;
  /** Draws what can be given to Vyr along with a request. */
  materials?(ids: string[], onChange: (ids: string[]) => void): ReactNode;
}

/**
 * `tab` switches between suggestions and tools. A request goes from the field or a suggestion
 * through `run` to onAIPromptRun; a format goes from the tools through `act` to onToolbarAction.
 * The component doesn't hide itself: it calls onClose, and whoever renders it takes it away.
 */
export function WebviewContextMenu(props: WebviewContextMenuProps): ReactNode {
  const { context, actions, canAsk = false, features } = props;
  const { t } = useTranslation();
  const card = useRef<HTMLDivElement>(null);
  // Stays null without `canAsk`, since the field isn't drawn then. Code that uses it has to allow
  // for that.
  const field = useRef<HTMLTextAreaElement>(null);
  const subject = menuSubject(context, props.words);
  const isAboutWords = subject === 'words';
  // The page itself gets no tools, even where hasElementTools would say yes because the toolbar is
  // on.
  const hasTools = subject !== 'page' && hasElementTools(context, features);
  // `canAsk` counts here for the first render only. Without it the tools are open from the start,
  // and there is no button to switch away from them.
  const [tab, setTab] = useState<'ai' | 'format'>(canAsk ? 'ai' : 'format');
  const { prompt, setPrompt, offer, sent } = useBegunRequest(context);
  const [materialIds, setMaterialIds] = useState<string[]>([]);
  const [isRunning, setRunning] = useState(false);
  // Not set back while the card is open: once the element has moved, its old frame would stand in
  // the wrong place.
  const [hasMoved, setMoved] = useState(false);
  // isPhone is passed as the initializer and so is asked once. Resizing the window doesn't turn an
  // open card into a sheet or back.
  const [isSheet] = useState(isPhone);
  ensureElementPopupStyles();
  const style = useCardPlace(card, props.place, isSheet);
  const drag = useSheetDrag(card, isSheet, actions.onClose);
  // Hooks must run in the same order on each render, so both ways of dragging are set up here.
  // `isSheet` decides further down whether the name line gets its handlers and the card its shift.
  const { handleProps, modalStyle } = useDraggable();
  const close = () => actions.onClose();
  useMenuLife({
    menu: card,
    promptField: field,
    isRunning,
    onClose: close,
    onAsk: () => setTab('ai'),
  });
  useKeyboardReturn();
  useFirstFocus(card, field);

  // The context and materials are those of the render in which the request began. After success
  // the busy state isn't lifted, as the card is closed; after a failure it is, so that the field
  // can be used again.
  const run = async (request: string) => {
    setRunning(true);
    try {
      await actions.onAIPromptRun(request, context, materialIds);
      // While its files went up, a card for something else may have been opened.
      if (sent()) close();
    } catch {
      // Whoever ran it has said why; the request stays here, to be sent again.
      setRunning(false);
    }
  };
  // A finished suggestion runs at once. An open-ended one only fills the field and puts the focus
  // there, for the person to complete it.
  const pick = ({ request, isOpenEnded }: AiSuggestion) => {
    if (!isOpenEnded) {
      void run(t(request));
      return;
    }
    offer(t(request));
    field.current?.focus();
  };

  const act = (action: ToolbarAction) => {
    // The line around the element stays where it was when the card opened.
    if (movesElements(action)) setMoved(true);
    actions.onToolbarAction(action);
  };

  const name = nameOf(context, isAboutWords, t);
  // On a card with neither `canAsk` nor tools, `tab` is 'format' and this is false, so neither
  // suggestions nor tools are drawn.
  const isOpen = tab === 'format' && hasTools;
  const quick = quickChoices({ ...props, subject }, t);
  // Without both sides there is nothing to switch between, and the button is left out.
  const more: MoreToggle | undefined =
    canAsk && hasTools
      ? { label: t('contextMenu.more'), open: isOpen, onToggle: () => setTab(isOpen ? 'ai' : 'format') }
      : undefined;
  // The card sits in the body, outside its parent's markup, but React events from it still bubble
  // to the component that rendered it.
  return createPortal(
    <>
      {isSheet && <div className="lxp-veil" aria-hidden="true" />}
      {!isAboutWords && !hasMoved && (
        <ElementScan
          box={props.place.anchor}
          state={isRunning ? 'busy' : 'idle'}
          hostAtOpen={props.hostAtOpen}
        />
      )}
      <div
        ref={card}
        className="lxp-card"
        role="dialog"
        aria-label={name.title}
        aria-busy={isRunning}
        data-sheet={isSheet || undefined}
        data-testid="element-menu"
        style={isSheet ? style : { ...style, ...modalStyle }}
        tabIndex={-1}
        onKeyDown={(event) => moveThroughCard(event, close)}
        {...drag}
      >
        <p className="lxp-name" {...(!isSheet && handleProps)}>
          <strong>{name.title}</strong>
          {name.detail && <span>{name.detail}</span>}
        </p>
        {(quick.length > 0 || more) && (
          <QuickActions label={t('contextMenu.actions')} actions={quick} more={more} />
        )}
        {canAsk && (
          <AskField
            field={field}
            prompt={prompt}
            isRunning={isRunning}
            setPrompt={setPrompt}
            onRun={(text) => void run(text)}
          />
        )}
        {canAsk && props.materials?.(materialIds, setMaterialIds)}
        {tab === 'ai' && (
          <Suggestions
            suggestions={suggestionsFor(suggestionKindOf(context), { textRange: isAboutWords })}
            isRunning={isRunning}
            onPick={pick}
          />
        )}
        {isOpen && context.multi && <SeveralTools context={context} onToolbarAction={act} />}
        {isOpen && !context.multi && (
          <ElementTools
            context={context}
            barHostsFormat={features.barHostsFormat}
            formats={props.formats}
            hasWords={isAboutWords}
            onClose={close}
            onToolbarAction={act}
            onAIAction={actions.onAIAction}
            offers={actions.offers}
            onImageRegen={
              actions.offers('image-regen')
                ? (picture) => actions.onAIAction('image-regen', picture)
                : undefined
            }
            onUpdateOptions={actions.offers('update-options') ? actions.onUpdateOptions : undefined}
            onToggleRequired={({ cssSelector }, required) =>
              actions.onToolbarAction({
                command: 'setFieldRequired',
                value: JSON.stringify({ cssSelector, required }),
              })
            }
            onConfigureRedirect={
              sendsForm(context.attributes)
                ? ({ cssSelector }) => {
                    // The card is closed before the action is sent, the reverse of grouping and
                    // indents, which send first.
                    close();
                    actions.onToolbarAction({ command: 'editFormLanding', value: cssSelector });
                  }
                : undefined
            }
          />
        )}
      </div>
    </>,
    document.body,
  );
}

function sendsForm(attributes: Record<string, string>): boolean {
  // The save attribute counts by being present, whatever its value; the type has to be exactly
  // `submit`.
  return SAVE_ATTR in attributes || attributes.type === 'submit';
}

function nameOf(
  context: ContextMenuContext,
  isAboutWords: boolean,
  t: Translate,
): { title: string; detail: string } {
  // Several elements come first, even before words: they have no selector of their own, so the
  // detail sums up their tags.
  if (context.multi) {
    const title = t('contextMenu.several', { count: context.count });
    return { title, detail: friendlyTagSummary(context.elements, t) };
  }
  const title = isAboutWords ? t('contextMenu.words') : friendlyName(context, t);
  return { title, detail: humanizeSelector(context.cssSelector) };
}

function useFirstFocus(
  card: React.RefObject<HTMLElement | null>,
  field: React.RefObject<HTMLElement | null>,
): void {
  // Both refs keep their identity, so this runs when the card opens and not on later renders,
  // which would pull the focus away from where someone is working.
  useEffect(() => {
    const el = card.current!;
    // On a touch screen a field would bring up the keyboard, over the page.
    const isTouch = matchMedia('(pointer: coarse)').matches;
    // Without a field the card itself takes the focus, which its tabIndex of -1 allows. From there
    // an arrow key leads to the first control. preventScroll keeps the page from jumping.
    ((isTouch ? null : field.current) ?? el).focus({ preventScroll: true });
  }, [card, field]);
}

/** Tab goes through the card; beyond its ends it leaves the card, which closes. An arrow goes in. */
function moveThroughCard(event: KeyboardEvent<HTMLElement>, onClose: () => void): void {
  const card = event.currentTarget;
  const { activeElement } = document;
  // Looked up at each key press, because the stops change when the tools open or close.
  const stops = focusables(card);
  if (event.key === 'Tab') {
    const end = event.shiftKey ? stops[0] : stops.at(-1);
    // Between the ends the browser moves the focus itself. Shift+Tab also leaves from the card,
    // which stands before its first stop without being one.
    if (activeElement !== end && !(event.shiftKey && activeElement === card)) return;
    onClose();
  } else if (activeElement === card && /^Arrow(Down|Right|Left)$/.test(event.key)) {
    stops[0]?.focus();
  } else {
    return;
  }
  // Reached only when the key was used here. Otherwise the browser would also move the focus on
  // for Tab, or scroll for an arrow.
  event.preventDefault();
}
