// The quick way to one's own files, and to other people's: a line to type in, and what it finds.
import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useId, useMemo, useRef } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import type { ShareBridge, ViewerRequest } from '#shared/shell/summon-bridge.ts';
import { goBackTo, type KeyboardPlace, keyboardPlace } from '../../../core/kit/dialogs/keyboard-place.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { w3InterceptAsk } from '../../thread/extensions/registry.ts';
import { PlacingLine } from '../finds/placing.tsx';
import { HintLine } from '../hints/hint-line.tsx';
import { useHints } from '../hints/use-hints.ts';
import { PanelMenu } from '../menu/panel-menu.tsx';
import { SpellNote } from '../notes/spell.tsx';
import { WhoseLine } from '../notes/whose.tsx';
import { glassCss, OWN, OWN_WINDOW } from '../opening/glass.ts';
import type { ClosedHow, SummonScreen } from '../opening/summon-memory.ts';
import type { SummonSeed } from '../opening/use-in-window-summon.ts';
import { placesOf } from '../sending/flow/card-motion.ts';
import { isSending, SendLayer } from '../sending/send-layer.tsx';
import { Answers } from './answers.tsx';
import { InputLine } from './input-line.tsx';
import './panel.css';
import { PanelList } from './list/panel-list.tsx';
import { PanelFoot } from './panel-foot.tsx';
import { onLineKey, onPanelKey } from './panel-keys.ts';
import { SidePreview } from './preview/side-preview.tsx';
import { type PanelState, usePanel } from './use-panel.ts';
import { useWantedHeight } from './wanted-height.ts';

/**
 * Three settings share this panel: an overlay above other things, a window of its own, and a page
 * of the teammate's screen when home is set. Only the overlay has a scrim, holds Tab and gives the
 * keyboard back.
 */
export interface SummonPanelProps {
  host: TeammateHost;
  /** The panel is alive. */
  open: boolean;
  /** It is closed, and kept for when it is opened again. */
  away?: boolean;
  /** How many times this very screen has come back. */
  reopened?: number;
  /** Answers from before then may be covered. */
  concealBefore?: number;
  screenRef?: RefObject<SummonScreen | null>;
  earlierRef?: RefObject<unknown>;
  seed?: SummonSeed | null;
  /** The system's own ways to hand files on, where the window has them. */
  share?: ShareBridge;
  onClose(how?: ClosedHow): void;
  onOpenAsk?(askId: string, ownerId: string): void;
  onSomeoneElse?(): void;
  /** Leads to inviting people; absent where the person can't. */
  onInvite?: (() => void) | undefined;
  /** Leads to what goes without asking; with a text, that is said as a rule. */
  onWithoutAsking?(said?: string): void;
  /** A viewer of the surrounding window takes the files. */
  onView?(request: ViewerRequest): void;
  variant?: 'overlay' | 'window';
  /** It is a page of the teammate's screen. */
  home?: boolean;
  onHeight?(height: number): void;
}

/**
 * Made once, when the module loads. The style element that takes it has an href and a precedence,
 * by which React keeps a single copy in the document for however many sheets.
 */
const GLASS = glassCss(`${OWN_WINDOW}, ${OWN}`);

/** A window that hides keeps its panel drawn. */
export function SummonPanel(props: SummonPanelProps): ReactNode {
  const { open, away, variant = 'overlay', home, onClose } = props;
  // While away, an overlay isn't drawn but a window still is. With open false neither is, whatever
  // away says.
  const isDrawn = open && (!away || variant === 'window');
  const scrim = useRef<HTMLDivElement>(null);
  // Where the keyboard was before the overlay took it. A ref, because changing it must not cause
  // another render.
  const place = useRef<KeyboardPlace>(null);
  useEffect(() => {
    if (!isDrawn || variant === 'window' || home) return;
    // Both are copied now because the cleanup runs too late to read them: the render that hides
    // the panel has set the place to null by then, and on unmounting the scrim's ref is empty.
    const before = place.current;
    const closing = scrim.current ?? undefined;
    return () => {
      if (before) goBackTo(before, closing);
    };
  }, [isDrawn, variant, home]);
  // Has to stay below the hooks, whose number may not change between renders. Returning null here
  // drops the sheet and its state, whereas away merely hides it.
  if (!open) return null;
  // Read while rendering, before the line can take the focus. Later renders keep the first value,
  // as the keyboard is in the panel by then. Going away clears it, so the next showing notes a new
  // place.
  if (isDrawn) place.current ??= keyboardPlace();
  else place.current = null;
  const sheet = <Sheet {...props} isDrawn={isDrawn} />;
  // Without a scrim there is nothing outside to press. With one, only a press on the scrim itself
  // closes: one inside the sheet bubbles up with another target.
  if (variant === 'window' || home) return sheet;
  return (
    <div
      ref={scrim}
      className="sm-scrim"
      hidden={!isDrawn}
      onMouseDown={({ target, currentTarget }) => target === currentTarget && onClose()}
    >
      {sheet}
    </div>
  );
}

/**
 * Joins the state from usePanel to what is drawn. The middle shows one of three things, tried in
 * this order: the answers to a sent question, the card of a send, the list. A key in the line goes
 * to saysRule, then to onLineKey, and then bubbles to onPanelKey, which leaves alone what was
 * already prevented.
 */
function Sheet(props: SummonPanelProps & { isDrawn: boolean }): ReactNode {
  const { host, isDrawn, variant = 'overlay', home, onHeight } = props;
  const { t, locale } = useTranslation();
  const sheet = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  // Rows get their ids from this one, so that two sheets in a document don't clash, and the line
  // can name its chosen row by the same id.
  const listId = useId();
  const panel = usePanel(props, input, t);
  const { summon, spell, chosen, layers, files } = panel;
  const { mine, text, query } = summon;
  const hint = useHints(panel, { host, surface: home ? 'home' : variant, input });
  // While not drawn it gets no callback, so a hidden overlay reports no height.
  useWantedHeight(sheet, body, isDrawn ? onHeight : undefined);
  const idOf = (key: string) => `${listId}-${key}`;
  useEffect(() => {
    // The id is spelled out because idOf is a new function in each render, and as a dependency
    // would run this each time. A row that isn't drawn is passed over, and one already in sight
    // doesn't move.
    if (chosen !== null) document.getElementById(`${listId}-${chosen}`)?.scrollIntoView({ block: 'nearest' });
  }, [chosen, listId]);
  // Undefined as well when the chosen ref is no longer among the files, so the preview goes away
  // with its row.
  const shown = layers.preview ? files.find(({ ref }) => ref === chosen) : undefined;
  // The places below are measured only when this changes. Later renders of the card keep the first
  // measurement, which can't be repeated once the list is gone.
  const isCard = isSending(panel);
  /** From what has gone, unless something else of the panel has the keyboard by now. */
  const toLine = (): void => {
    // If the focused element was removed, the focus falls to the body, which is outside the sheet,
    // and the line takes it.
    if (!sheet.current?.contains(document.activeElement)) input.current?.focus({ preventScroll: true });
  };
  // The list is still there when the card takes its place.
  const before = useMemo(() => placesOf(isCard ? body.current : null), [isCard]);
  // Also decides whether onPanelKey is given the sheet. With null, Tab is free to leave, as it
  // should where the panel is part of a page or fills a window.
  const isOverlay = variant === 'overlay' && !home;
  const modal = isOverlay ? { role: 'dialog', 'aria-modal': true } : { role: 'search' };

  return (
    <div
      ref={sheet}
      className="sm-sheet"
      {...modal}
      aria-label={t('teammate.w3.summon.entry')}
      data-summon={home ? 'home' : variant}
      data-testid="summon"
      onKeyDown={(event) => onPanelKey(event, panel, input.current, isOverlay ? sheet.current : null)}
    >
      <style href="summon-glass" precedence="medium">
        {GLASS}
      </style>
      <InputLine
        t={t}
        input={input}
        text={text}
        dest={summon.dest}
        listId={listId}
        chosenId={chosen === null ? undefined : idOf(chosen)}
        hasRows={files.length + panel.nameRows.length > 0 && !isCard}
        asks={panel.asks}
        plan={panel.flow.plan}
        onText={panel.type}
        onDest={summon.changeDest}
        onKeyDown={(event) => {
          // The rule is tried first. If onLineKey saw the same Enter, it would also run panel.go()
          // for the text.
          if (!saysRule(event, panel, props)) onLineKey(event, panel);
        }}
        onClose={() => props.onClose()}
      />
      <div ref={body} className="sm-body" data-preview={shown ? '' : undefined}>
        <div className="sm-found">
          {!panel.isHome && (
            <>
              <WhoseLine t={t} {...panel.whose} />
              <SpellNote t={t} typed={query} spell={mine?.spell} {...spell} />
            </>
          )}
          {summon.isSentShown && summon.sent ? (
            <Answers
              t={t}
              sent={summon.sent}
              onOpenAsk={props.onOpenAsk}
              onSomeoneElse={props.onSomeoneElse ?? panel.askSomeoneElse}
            />
          ) : isCard ? (
            <SendLayer
              t={t}
              locale={locale}
              host={host}
              panel={panel}
              share={props.share}
              before={before}
              onLeft={toLine}
            />
          ) : (
            <PanelList
              t={t}
              locale={locale}
              mine={host.mine}
              panel={panel}
              listId={listId}
              idOf={idOf}
              concealBefore={props.concealBefore}
              onLeft={toLine}
            />
          )}
        </div>
        {shown && (
          <SidePreview
            t={t}
            mine={host.mine}
            row={shown}
            ask={query}
            onOpen={() => void panel.open(shown.ref)}
            onReveal={host.mine?.revealable ? () => void panel.reveal(shown.ref) : undefined}
          />
        )}
      </div>
      <PanelMenu t={t} host={host} panel={panel} share={props.share} onClose={props.onClose} />
      <PlacingLine t={t} locale={locale} placing={panel.placing} />
      {hint && <HintLine t={t} {...hint} />}
      <PanelFoot
        t={t}
        locale={locale}
        host={host}
        panel={panel}
        onWithoutAsking={props.onWithoutAsking}
        onInvite={props.onInvite}
      />
    </div>
  );
}

/** Enter behind a rule keeps it for the person's yes, and searches for nothing. */
function saysRule(
  event: KeyboardEvent<HTMLInputElement>,
  { armed, type, summon }: PanelState,
  { onWithoutAsking, onClose }: SummonPanelProps,
): boolean {
  // Enter with Shift, Ctrl or Meta is left to the other handlers.
  const isEnter = keyOf(event) === 'Enter' && !event.shiftKey && !event.ctrlKey && !event.metaKey;
  const text = summon.text.trim();
  // An armed line means that the person has just moved through the files, so Enter is meant for
  // the chosen one. The registry is asked last: a plain letter, an armed line or a panel without
  // onWithoutAsking never gets that far.
  if (!isEnter || armed || !onWithoutAsking || !w3InterceptAsk({ threadKey: 'self', kind: 'search', text }))
    return false;
  event.preventDefault();
  // Emptied before closing, since a panel that is kept would come back with the rule still in its
  // line.
  type('');
  onClose();
  return true;
}
