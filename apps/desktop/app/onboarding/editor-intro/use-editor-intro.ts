// Waits for a calm moment over an open page, and opens the intro in it.
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { isAutomated } from '../../core/host/host.ts';
import { loadScreen } from '../../core/host/lazy-named.ts';
import { createLogger } from '../../core/log/logger.ts';
import { useStore } from '../../core/store.ts';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { lastTypedAt } from '../../editor/reports/last-typing.ts';
import { useGuideState } from '../coach/guides.ts';
import { isAtWork, midThought, WRITING_QUIET_MS } from '../mid-thought.ts';
import { isAnythingOver, type MomentFacts } from '../moment-host.ts';
import { recordSeen } from '../record-seen.ts';
import {
  beginToSpeak,
  endSpeaking,
  hasJustSpoken,
  isOthersTurn,
  ranThisSession,
  setPending,
  turns,
} from '../session-marks.ts';
import { useChecks } from '../use-checks.ts';
import { type IntroCard, introCard } from './cards.ts';
import { countIntro } from './events.ts';
import { INTRO_FEATURES, type IntroFeature, type IntroInput, type IntroKind, introId } from './features.ts';
import { editorIntroGate, type IntroGateAnswer, settled } from './gate.ts';
import { type IntroPreview, readPreview } from './preview.ts';
import { useAbilities } from './use-abilities.ts';
import { readMirror, readVisitKinds, rememberIntro } from './visit.ts';

const CHECKS_MS = 250;

const log = createLogger('editor-intro');

export interface OpenedIntro {
  kind: IntroKind;
  cards: readonly IntroCard[];
  input: IntroInput;
  filePath: string | null;
  preview: boolean;
  /** The card that it begins with. */
  first?: IntroFeature | null;
}

export interface EditorIntro {
  opened: OpenedIntro | null;
  close(): void;
}

/** `dialog` is the lazy screen that is drawn then: its code is fetched first. */
export function useEditorIntro(facts: MomentFacts, dialog: object): EditorIntro {
  const { user, filePath, openedAt } = facts;
  const kind = facts.editor === 'sheet' ? null : facts.editor;
  const preview = useMemo(readPreview, []);
  const [opened, setOpened] = useState<OpenedIntro | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const abilities = useAbilities(facts, kind !== null && user !== null);
  const input: IntroInput = abilities.touchOnly ? 'touch' : 'mouse';

  /** What the gate says of a moment that is as calm as `calmForMs`. */
  const ask = (calmForMs: number): IntroGateAnswer =>
    editorIntroGate({
      automated: isAutomated(),
      user,
      kind,
      abilities: {
        ...abilities,
        suggestions: settled(abilities.suggestions, openedAt === null ? 0 : Date.now() - openedAt),
      },
      locallySeen: user ? readMirror(user.id) : [],
      introducedThisVisit: user ? readVisitKinds(user.id) : [],
      busy: false,
      coachUp: false,
      visible: true,
      calmForMs,
    });
  const standing = ask(Number.POSITIVE_INFINITY).verdict;
  const isWaiting = !preview && !opened && !hasFailed && kind !== null && standing !== 'never';
  const isDue = isWaiting && standing === 'show';
  useEffect(() => {
    setPending('intro', isDue);
    return () => setPending('intro', false);
  }, [isDue]);

  const isLoaded = useLoaded(dialog, isWaiting || preview !== null, () => setFailed(true));
  const isSpokenOver = useStore(turns, ({ speaking }) => speaking !== null);
  const { activeGuide } = useGuideState();
  const calm = useRef<{ of: string; since: number } | null>(null);

  useChecks(
    (now) => {
      const isBusy = facts.busy || facts.generating || facts.presenting || isSpokenOver || activeGuide !== null;
      // Keys count, also those that have changed nothing yet: the dialog would take the next.
      const isWriting = now - lastTypedAt() < WRITING_QUIET_MS || isAtWork(openedAt);
      // They may have come to try what they were just told as news.
      const isTrying = ranThisSession('whats-new') && hasJustSpoken(now);
      // A page that isn't there yet would be hidden, and could take no key.
      if (!kind || isBusy || isWriting || isTrying || editorFrame()?.isReady === false) {
        calm.current = null;
        return;
      }
      const of = `${kind}|${filePath}`;
      if (calm.current?.of !== of) {
        calm.current = { of, since: now };
        return;
      }
      const gate = ask(now - calm.current.since);
      if (gate.verdict !== 'show' || !isLoaded || isOthersTurn('intro')) return;
      if (isAnythingOver() || midThought() || isNoticeUp()) {
        calm.current = { of, since: now };
        return;
      }
      if (beginToSpeak('intro')) openNow({ kind, cards: gate.cards, input, filePath, preview: false });
    },
    isWaiting,
    CHECKS_MS,
  );

  const openNow = (intro: OpenedIntro): void => {
    setOpened(intro);
    const { cards } = intro;
    log.debug('[editor-intro] shown', { kind: intro.kind, cards: cards.length });
    countIntro({ action: 'shown', editor: intro.kind, input: intro.input, cards: cards.length });
    if (!user) return;
    // All of them: whoever closes it at the first card wants none.
    const ids = cards.map(({ feature }) => introId(feature));
    rememberIntro(user.id, intro.kind, ids);
    for (const id of ids) void recordSeen(id);
  };

  useEffect(() => {
    if (preview && isLoaded) setOpened(previewed(preview));
  }, [preview, isLoaded]);

  const close = useCallback(() => {
    setOpened(null);
    endSpeaking('intro');
  }, []);
  // Somebody may sign out in another window while it is there.
  useEffect(() => () => endSpeaking('intro'), []);
  return { opened, close };
}

/** Something is said that goes by itself: it would lie under the dialog until it is gone. */
function isNoticeUp(): boolean {
  return document.querySelector('.ds-toast:not([data-kind="loading"])') !== null;
}

function previewed({ kind, input, card }: IntroPreview): OpenedIntro {
  const shown = { kind: kind ?? 'doc', input: input ?? 'mouse' } as const;
  const cards = INTRO_FEATURES.map((feature) => introCard(shown.kind, feature, shown.input));
  return { ...shown, cards, filePath: null, preview: true, first: card };
}

/** The code is here before the dialog comes up: it takes the keyboard at once, or not at all. */
function useLoaded(screen: object, isWanted: boolean, onFailure: () => void): boolean {
  const [isLoaded, setLoaded] = useState(false);
  const fail = useRef(onFailure);
  fail.current = onFailure;
  useEffect(() => {
    if (!isWanted) return;
    loadScreen(screen).then(
      () => setLoaded(true),
      () => fail.current(),
    );
  }, [screen, isWanted]);
  return isLoaded;
}
