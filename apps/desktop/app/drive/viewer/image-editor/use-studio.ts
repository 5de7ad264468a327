// What the person has chosen, marked, typed and adjusted in the picture editor, and the steps that act on it. Whatever
// a request was given stays until it has landed, so a failed one can be tried again.
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import type { AdjustRecipe, SaveAs } from '#shared/service/image-routes.ts';
import { isDialogOpen } from '../../../core/kit/dialogs/keyboard-place.ts';
import { showConfirmOverlay } from '../../../core/kit/notices/notices.ts';
import { askBeforeLeaving } from '../../../core/overlays/leave-question.ts';
import { pause } from '../../../core/pause.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { canRedraw } from './image-requests.ts';
import type { PictureVersions, VersionsState } from './picture-versions.ts';
import { emptyRecipe, isDirty } from './recipe.ts';
import { measureCoverage, SPOT_MAX_COVERAGE, SPOT_MIN_COVERAGE } from './spot-mask.ts';
import { BRUSH_DEFAULT, type SpotPen, type SpotShape } from './spot-shape.ts';

export interface Choices {
  tab: 'spot' | 'adjust';
  scope: 'spot' | 'whole';
  shapes: readonly SpotShape[];
  instruction: string;
  pen: SpotPen;
  recipe: AdjustRecipe;
  tool: 'crop' | 'color' | 'text';
  labelId: string | null;
  /** The width over the height that the crop keeps. */
  aspect: 'free' | number;
  compare: boolean;
}

/** Why a described change can't be sent yet. */
export type Hindrance = 'unsaved' | 'unmarked' | 'tooSmall' | 'tooLarge' | 'undescribed';

export interface StudioHost {
  /** With the key of the version that was shown last. */
  onClose(key: string): void;
  onCopySaved(key: string): void;
}

export type Studio = ReturnType<typeof useStudio>;

/** For a picture that has been read. */
export function useStudio(store: PictureVersions, state: VersionsState, host: StudioHost) {
  const { t } = useTranslation();
  const { versions, at, working } = state;
  const cur = versions[at]!;
  const hasVyr = canRedraw(cur.key);
  const [choices, setChoices] = useState(() => firstChoices(hasVyr));
  const { tab, scope, shapes, instruction, recipe, compare } = choices;
  const isConfirming = useRef(false);
  const isAnswered = useRef<Promise<void>>(undefined);

  const dirty = isDirty(recipe);
  const { width, height } = cur.picture.natural;
  const coverage = useMemo(() => measureCoverage(shapes, width / height), [shapes, width, height]);
  const hindrance = hindranceOf(choices, coverage);
  const choose = (change: Partial<Choices>): void => setChoices((before) => ({ ...before, ...change }));
  const resetAdjustments = (): void => choose({ recipe: emptyRecipe(), labelId: null, aspect: 'free' });

  async function confirmDiscard(): Promise<boolean> {
    if (!dirty) return true;
    if (isConfirming.current) return false;
    isConfirming.current = true;
    const options = {
      title: t('imageEditor.discardTitle'),
      confirmLabel: t('imageEditor.discard'),
      danger: true,
    };
    const isAgreed = await showConfirmOverlay(t('imageEditor.discardBody'), options);
    // The Escape that closed the question is still on its way.
    isAnswered.current = pause(0).then(() => {
      isConfirming.current = false;
    });
    return isAgreed;
  }

  async function goVersion(to: number): Promise<void> {
    if (!versions[to] || to === at || working || (dirty && !(await confirmDiscard()))) return;
    resetAdjustments();
    choose({ compare: compare && to > 0 });
    await store.goVersion(to);
  }

  async function close(): Promise<void> {
    const isBeingSaved = working === 'save' || working === 'copy';
    if (isBeingSaved || (await confirmDiscard())) host.onClose(cur.key);
  }

  async function runChange(): Promise<void> {
    if (hindrance || working) return;
    choose({ compare: false });
    if (scope === 'whole') {
      if (await store.changeWhole(instruction.trim())) choose({ instruction: '' });
    } else if (await store.changeSpot(shapes, instruction.trim())) choose({ shapes: [], instruction: '' });
  }

  async function runSave(saveAs: SaveAs): Promise<void> {
    if (!dirty || !(await store.runSave(recipe, saveAs, host.onCopySaved))) return;
    // The marks lay on the picture as it was.
    if (saveAs === 'replace') choose({ shapes: [] });
    resetAdjustments();
  }

  const undoShape = (): void => choose({ shapes: shapes.slice(0, -1) });

  const onKey = useEffectEvent((event: KeyboardEvent): void => {
    if (isConfirming.current || isDialogOpen()) return;
    const field = typingField(event.target);
    if (event.key === 'Escape' && !event.defaultPrevented) {
      event.preventDefault();
      if (field) field.blur();
      else if (compare) choose({ compare: false });
      else void close();
    } else if (commandLetter(event) === 'z' && (event.ctrlKey || event.metaKey) && !field) {
      event.preventDefault();
      if (event.shiftKey) void goVersion(at + 1);
      else if (tab === 'spot' && shapes.length > 0 && !working) undoShape();
      else void goVersion(at - 1);
    }
  });
  useEffect(() => {
    document.addEventListener('keydown', onKey);
    return () => document.removeEventListener('keydown', onKey);
  }, []);

  const onLeave = useEffectEvent(async () => {
    // Back may come as soon as the person has chosen to stay.
    await isAnswered.current;
    return confirmDiscard();
  });
  useEffect(() => (dirty ? askBeforeLeaving(() => onLeave()) : undefined), [dirty]);
  const isAtRisk = dirty || working === 'save';
  useEffect(() => {
    if (!isAtRisk) return;
    const askFirst = (event: Event): void => event.preventDefault();
    window.addEventListener('beforeunload', askFirst);
    return () => window.removeEventListener('beforeunload', askFirst);
  }, [isAtRisk]);

  return {
    ...state,
    ...choices,
    cur,
    dirty,
    hasVyr,
    hindrance,
    choose,
    resetAdjustments,
    undoShape,
    goVersion,
    close,
    runChange,
    runSave,
    setRecipe: (changed: AdjustRecipe): void => choose({ recipe: changed, compare: false }),
    runRedraw(): void {
      if (hasVyr && !dirty) void store.runRedraw();
    },
  };
}

function firstChoices(hasVyr: boolean): Choices {
  return {
    tab: hasVyr ? 'spot' : 'adjust',
    scope: 'spot',
    shapes: [],
    instruction: '',
    pen: { tool: 'brush', radius: BRUSH_DEFAULT, erase: false },
    recipe: emptyRecipe(),
    tool: 'crop',
    labelId: null,
    aspect: 'free',
    compare: false,
  };
}

function hindranceOf({ recipe, scope, instruction }: Choices, coverage: number): Hindrance | null {
  if (isDirty(recipe)) return 'unsaved';
  if (scope === 'spot') {
    if (coverage === 0) return 'unmarked';
    if (coverage < SPOT_MIN_COVERAGE) return 'tooSmall';
    if (coverage > SPOT_MAX_COVERAGE) return 'tooLarge';
  }
  return instruction.trim() ? null : 'undescribed';
}

function typingField(target: EventTarget | null): HTMLElement | null {
  const isField =
    target instanceof HTMLElement && (target.isContentEditable || target.matches('input, select, textarea'));
  return isField ? target : null;
}
