// The mock app at any phase of a demo, worked out from its first step each time: a view can go anywhere without a history.
import type { StageDemo, StageState, StageStep, StageTarget } from './steps.ts';
import { clamped, type StageTimeline } from './timeline.ts';

/**
 * Replays the steps of a demo onto a starting state, up to and including the step that the wanted
 * phase points to. The starting state joins fixed defaults with the texts of the demo's own
 * blocks. For each step its named fields go in first, then its typed text: whole for steps that
 * are over, cut to the phase's count for the current one. Nothing is kept between calls, so the
 * same demo, timeline and phase give an equal state in whatever order they are asked for.
 */
export function stageInitial({ blocks }: StageDemo): StageState {
  // Blocks without a `text`, such as a sheet or a chart, get no entry, so `baseOf` needs its
  // fallback to an empty string.
  const texts = blocks.flatMap((block) => ('text' in block ? [[block.id, block.text]] : []));
  return { ...BEGINNING, text: Object.fromEntries(texts) };
}

/** A phase behind the end is the last one. */
export function stageStateAt(demo: StageDemo, { phases }: StageTimeline, phase: number): StageState {
  // With no phases at all this is undefined. The slice below is then empty, so the loop body,
  // which relies on `now`, isn't reached.
  const now = phases[clamped(phase, phases.length)];
  let state = stageInitial(demo);
  for (const [index, step] of demo.steps.slice(0, (now?.step ?? -1) + 1).entries()) {
    state = applyStep(state, step);
    if (!step.type) continue;
    // Split by code point, as `stageTimeline` counts them, so `typed` means the same here and an
    // emoji outside the basic range isn't cut in half.
    const letters = [...step.type.text];
    const typed = letters.slice(0, index === now!.step ? now!.typed : letters.length).join('');
    // The base is read after `applyStep`, so a step that both sets a block's text and types there
    // goes on from the new text.
    state = typeInto(state, step.type.at, baseOf(state, step.type.at), typed);
  }
  return state;
}

/** A field of the window takes the typed text alone; the line with "@" and the blocks of the page go on with theirs. */
export function typeInto(state: StageState, at: StageTarget, base: string, typed: string): StageState {
  const field = FIELDS[at];
  // At a step's first phase `typed` is empty, so an older draft disappears before the first letter
  // comes.
  if (field) return { ...state, [field]: typed };
  if (at === 'at') return { ...state, atQ: base + typed };
  return { ...state, text: { ...state.text, [at]: base + typed } };
}

function baseOf(state: StageState, at: StageTarget): string {
  if (at === 'at') return state.atQ;
  return FIELDS[at] ? '' : (state.text[at] ?? '');
}

function applyStep(state: StageState, step: StageStep): StageState {
  // What is taken out here is either no part of the state or needs more than a plain overwrite;
  // the rest replaces fields of the same name.
  const { ms: _ms, cap: _cap, type: _type, click, sent, show, set, ...named } = step;
  const next: StageState = { ...state, ...named };
  if (click) next.clicks++;
  if (show) next.shown = show;
  if (set) next.text = { ...next.text, ...set };
  // The draft comes from the state before this step, so the typing has to be done in an earlier
  // step.
  if (sent === 'chat') Object.assign(next, { chatSent: state.chatDraft, chatDraft: '' });
  if (sent === 'box') next.boxSent = true;
  return next;
}

const FIELDS: Record<string, 'chatDraft' | 'boxDraft' | 'phoneName' | 'fxDraft' | undefined> = {
  chat: 'chatDraft',
  box: 'boxDraft',
  phone: 'phoneName',
  fx: 'fxDraft',
};

/**
 * The lists and objects in here are shared by the states that start from it, so a change has to
 * replace them, as `applyStep` does, and not write into them.
 */
const BEGINNING: Omit<StageState, 'text'> = {
  scene: 'files',
  cam: 'whole',
  focus: null,
  menu: null,
  hi: null,
  cursor: null,
  clicks: 0,
  files: [],
  upload: null,
  picked: false,
  chatQ: false,
  chatDraft: '',
  chatSent: null,
  boxDraft: '',
  boxSent: false,
  shown: [],
  caret: null,
  ghost: null,
  key: null,
  flash: [],
  links: [],
  media: {},
  table: 0,
  cell: null,
  filled: [],
  range: null,
  fxDraft: '',
  vframe: 0,
  game: 0,
  qr: false,
  board: false,
  filter: null,
  at: null,
  atQ: '',
  signed: 0,
  signSheet: null,
  sigCheck: null,
  applied: 0,
  design: null,
  themeOpt: null,
  theme: null,
  notice: null,
  noticeLang: null,
  chip: 0,
  sheet: false,
  issues: [],
  later: false,
  playing: false,
  responses: null,
  respMenu: false,
  published: false,
  phone: false,
  phoneName: '',
  phoneAns: 0,
  phoneSent: false,
};
