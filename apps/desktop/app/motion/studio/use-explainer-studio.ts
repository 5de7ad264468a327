// The state of the studio. It reads the explainer from the shell's copy of its page; what is being typed lies over that until
// the page has taken it, a moment later. Every other change waits for the typed words, so that none is lost or misplaced.
import { useEffect, useMemo, useRef, useState } from 'react';
import { KIT_ATTR, motionRoot, TEXT_ATTR } from '#shared/motion/dom/motion-page.ts';
import type { MotionPlayerApi } from '#shared/motion/explainer/dom/player-api.ts';
import type { ExplainerScript, ScriptPath } from '#shared/motion/explainer/script.ts';
import { MAX_MOTION_OPS, type MotionOp } from '#shared/motion/scene-operations.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { createStore, type Store, useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { type HeldWords, holdWords } from '../../editor/reports/held-words.ts';
import { prepareForScenes } from '../../page-copy/land-frame-report.ts';
import { onSourceDocChanged } from '../../page-copy/source-document.ts';
import { loadMotionRuntime } from '../player/load-runtime.ts';
import { changePage, type PageCommand, takeBack } from './page-channel.ts';
import { readStudio, type StudioModel, type StudioScene } from './read-studio.ts';
import { type Landed, type RedrawHost, type RedrawState, redraw, resumeRedraw } from './redraw.ts';

export interface StudioServices {
  /** The shell's copy of the open page; null while there is none. */
  getSourceDoc(): Document | null;
  /** Saves what is unsaved of the page. */
  flushSave(): Promise<boolean>;
}

export interface StudioPair {
  model: StudioModel;
  script: ExplainerScript;
}

export interface StudioState {
  /** Null until the player is loaded. */
  player: MotionPlayerApi | null;
  /** The player can't be had. */
  hasFailed: boolean;
  pair: StudioPair | null;
  overrides: ReadonlyMap<ScriptPath, string>;
  redrawing: RedrawState | null;
  landed: Landed | null;
  /** Counts up to show a scene on the stage that nobody has chosen. */
  shown: { id: string; n: number } | null;
}

export interface ExplainerStudioState extends StudioState {
  /** One step of the page's undo history. Answers whether the page has taken it. */
  ops(list: MotionOp[], label: string): Promise<boolean>;
  /** The same, with changes that depend on how the page is when their turn has come. */
  change(compose: (model: StudioModel, script: ExplainerScript) => MotionOp[], label: string): Promise<boolean>;
  copyScene(id: string): Promise<boolean>;
  setText(path: ScriptPath, value: string): void;
  flushText(): Promise<boolean>;
  takeBack(direction: 'undo' | 'redo'): void;
  redraw(sceneId: string, note: string): Promise<boolean>;
  remakeIn(language: string): Promise<boolean>;
}

/** Typed words go into the page after this pause, and at once when something else happens. */
const TYPING_MS = 450;
/** The stage follows in the pauses of the typing: drawing it anew takes time that the next letter needs. */
const READ_MS = 160;
/** The page has taken something back after this long, or there was nothing. */
const TAKEN_BACK_MS = 1000;

const log = createLogger('motion');

export function useExplainerStudio(
  isOn: boolean,
  filePath: string,
  services: StudioServices,
): ExplainerStudioState {
  const { t } = useTranslation();
  const surroundings = useRef({ filePath, services, t });
  surroundings.current = { filePath, services, t };
  const [studio] = useState(() => createStudio(() => surroundings.current));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page is another explainer.
  useEffect(() => (isOn ? studio.open() : undefined), [isOn, studio, filePath]);
  const state = useStore(studio.state);
  return useMemo(() => ({ ...state, ...studio.operations }), [state, studio]);
}

interface Surroundings {
  filePath: string;
  services: StudioServices;
  t: Translate;
}

function createStudio(surroundings: () => Surroundings) {
  const state: Store<StudioState> = createStore<StudioState>({
    player: null,
    hasFailed: false,
    pair: null,
    overrides: new Map(),
    redrawing: null,
    landed: null,
    shown: null,
  });
  const set = (part: Partial<StudioState>) => state.update((now) => ({ ...now, ...part }));
  let isOpen = false;
  /** Set while an undo or redo is awaited: what it changes is shown. */
  let takenBackAt = 0;
  let typing: HeldWords | null = null;
  let reading: ReturnType<typeof setTimeout> | undefined;
  /** What is on its way into the page. */
  const sent = new Map<ScriptPath, string>();
  /** Changes are made one after the other. */
  let queue: Promise<unknown> = Promise.resolve();

  function read(): void {
    clearTimeout(reading);
    reading = undefined;
    const { player, overrides, pair } = state.get();
    const next = player && readPair(player, surroundings().services.getSourceDoc(), overrides);
    if (isSame(next, pair)) return;
    set({ pair: next && { ...next, script: kept(next.script, pair?.script) } });
    const changed =
      Date.now() - takenBackAt < TAKEN_BACK_MS && next && pair && changedScene(pair.model, next.model);
    takenBackAt = 0;
    if (changed) showScene(changed);
  }
  function showScene(id: string): void {
    set({ shown: { id, n: (state.get().shown?.n ?? 0) + 1 } });
  }
  const readSoon = (ms: number) => {
    reading ??= setTimeout(read, ms);
  };

  function flushText(): Promise<boolean> {
    const { overrides } = state.get();
    const texts = [...overrides].filter(([path, value]) => sent.get(path) !== value);
    const parts: Promise<boolean>[] = [];
    while (texts.length) parts.push(sendTexts(texts.splice(0, MAX_MOTION_OPS)));
    return Promise.all(parts).then((all) => all.every(Boolean));
  }

  async function sendTexts(texts: [ScriptPath, string][]): Promise<boolean> {
    for (const [path, value] of texts) sent.set(path, value);
    const ops = texts.map(([path, value]): MotionOp => ({ t: 'text', path, value }));
    const { ok, reason } = await changePage({ cmd: 'ops', ops, label: 'Edit words' });
    const rest = new Map(state.get().overrides);
    for (const [path, value] of texts) {
      if (sent.get(path) === value) sent.delete(path);
      if (ok && rest.get(path) === value) rest.delete(path);
    }
    if (ok) set({ overrides: rest });
    else {
      log.warn('[motion-studio] words were not taken', reason);
      showToast(surroundings().t('motion.studio.notTaken'), { kind: 'warning' });
    }
    read();
    return ok;
  }

  function inTurn(make: () => PageCommand | null): Promise<boolean> {
    const turn = queue.then(async () => {
      await flushText();
      read();
      const command = make();
      if (!command) return true;
      const { ok } = await changePage(command);
      read();
      return ok;
    });
    queue = turn.catch(() => false);
    return turn;
  }

  const change: ExplainerStudioState['change'] = (compose, label) =>
    inTurn(() => {
      const { pair } = state.get();
      const ops = pair ? compose(pair.model, pair.script) : [];
      return ops.length ? { cmd: 'ops', ops, label } : null;
    });
  const ops: ExplainerStudioState['ops'] = (list, label) => inTurn(() => ({ cmd: 'ops', ops: list, label }));

  const redraws: RedrawHost = {
    t: (key, parameters) => surroundings().t(key, parameters),
    filePath: () => (isOpen ? surroundings().filePath : null),
    model: () => state.get().pair?.model ?? null,
    redrawing: () => state.get().redrawing,
    setRedrawing: (redrawing) => set({ redrawing }),
    setLanded: (landed) => set({ landed }),
    flushText,
    flushSave: () => surroundings().services.flushSave(),
    ops,
    showScene,
  };

  return {
    state,
    open(): () => void {
      isOpen = true;
      set({ pair: null, overrides: new Map(), redrawing: null, landed: null, shown: null });
      void prepareForScenes();
      loadMotionRuntime().then(
        (player) => {
          set({ player, hasFailed: false });
          read();
        },
        () => set({ hasFailed: true }),
      );
      read();
      resumeRedraw(redraws);
      const words = holdWords(() => void flushText(), TYPING_MS);
      typing = words;
      const ends = [onSourceDocChanged(() => readSoon(0)), words.end];
      return () => {
        for (const end of ends) end();
        isOpen = false;
        clearTimeout(reading);
        reading = undefined;
      };
    },
    operations: {
      ops,
      change,
      /** Whoever copies a scene goes on with the copy. */
      async copyScene(id: string) {
        let before: StudioModel | undefined;
        const isCopied = await inTurn(() => {
          before = state.get().pair?.model;
          return { cmd: 'copy', id, label: 'Copy scene' };
        });
        const now = state.get().pair?.model;
        const copy = isCopied && before && now && changedScene(before, now);
        if (copy) showScene(copy);
        return isCopied;
      },
      setText(path: ScriptPath, value: string) {
        set({ overrides: new Map(state.get().overrides).set(path, value) });
        clearTimeout(reading);
        reading = setTimeout(read, READ_MS);
        typing?.typed();
      },
      flushText,
      takeBack: (direction: 'undo' | 'redo') =>
        void flushText().then(() => {
          takenBackAt = Date.now();
          takeBack(direction);
        }),
      redraw: (sceneId: string, note: string) => redraw(redraws, sceneId, note),
      async remakeIn(language: string) {
        const { t, filePath, services } = surroundings();
        await flushText();
        await services.flushSave().catch(() => false);
        try {
          const body = { remake: filePath, lang: language };
          await ask('POST /motion/explainers', {}, { body, noRetry: true, credentials: 'include' });
          showToast(t('motionRemake.started'), { kind: 'success' });
          return true;
        } catch {
          showToast(t('motionRemake.failed'), { kind: 'info' });
          return false;
        }
      },
    },
  };
}

/** Null without the player or an explainer, and for one that can't be read. */
function readPair(
  player: MotionPlayerApi,
  doc: Document | null,
  overrides: ReadonlyMap<ScriptPath, string>,
): StudioPair | null {
  const written = doc && motionRoot(doc);
  if (!doc || !written) return null;
  const typed = overrides.size ? withTyped(doc, written, overrides) : doc;
  const root = motionRoot(typed)!;
  const model = readStudio(typed, player.narrationHash);
  try {
    const script = player.scriptFromPage(root);
    script._kit3d = root.getAttribute(KIT_ATTR) === 'kit';
    return model && { model, script };
  } catch (error) {
    log.warn('[motion-studio] script read failed', String(error).slice(0, 100));
    return null;
  }
}

/** The explainer as it will be with the words that are still being typed. */
function withTyped(doc: Document, root: Element, overrides: ReadonlyMap<ScriptPath, string>): Document {
  const copy = document.implementation.createHTMLDocument('');
  copy.documentElement.lang = doc.documentElement.lang || 'en';
  copy.body.append(copy.importNode(root, true));
  for (const el of copy.querySelectorAll(`[${TEXT_ATTR}]`)) {
    const text = overrides.get(el.getAttribute(TEXT_ATTR)!);
    if (text !== undefined) el.textContent = text;
  }
  return copy;
}

/** The first scene that is new or says something else, wherever it stands. */
export function changedScene(before: StudioModel, now: StudioModel): string | undefined {
  const said = ({ fields, narration, hold, visualKind, ref }: StudioScene) =>
    JSON.stringify([fields.map(({ value }) => value), narration?.value, hold, visualKind, ref]);
  const known = new Map(before.scenes.map((scene) => [scene.id, said(scene)]));
  return now.scenes.find((scene) => known.get(scene.id) !== said(scene))?.id;
}

function isSame(a: unknown, b: unknown): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b);
}

/** The stage is built anew for another script only. */
function kept(next: ExplainerScript, before: ExplainerScript | undefined): ExplainerScript {
  return before && isSame(next, before) ? before : next;
}
