// Makes an element of a model's reply: of an answer in its kind's own form, or of markup. What can't be made an element is
// said, and never half of one.
import { firstJson } from '#shared/device-ai/first-json.ts';
import { completeDrawMarkup } from '#shared/draw/complete-markup.ts';
import type { ElementFinishBody, ElementJobPayload, PromptVars } from '#shared/page/making/element-job.ts';
import { elementOnStage } from '#shared/page/making/element-kinds.ts';
import type { ElementBuildOptions } from '../builders/build-options.ts';
import {
  buildForm,
  buildQuiz,
  type CaptureBlock,
  readFormSpec,
  readQuizSpec,
} from '../builders/capture-block.ts';
import { buildChart, readChartSpec } from '../builders/chart.ts';
import { buildDiagram } from '../builders/diagram.ts';
import { readDiagramSpec } from '../builders/diagram-spec.ts';
import { buildTable, readTableSpec } from '../builders/table.ts';
import { bringsForeign } from '../checks/foreign-addresses.ts';
import { buildFloorPlanFigure, readFloorPlanSpec } from '../figures/floor-plan.ts';
import { buildGeometryFigure, readGeometrySpec } from '../figures/geometry.ts';
import { buildGraphFigure, readGraphSpec } from '../figures/graph.ts';
import { buildVennFigure, readVennSpec } from '../figures/venn.ts';
import { asyncifyStrayAwaits } from '../mends/stray-awaits.ts';
import { readBlockSpec } from '../played/block-spec.ts';
import { buildBlock } from '../played/build-block.ts';
import { buildGame } from '../played/build-game.ts';
import { readGameSpec } from '../played/game-spec.ts';
import { parsePage } from '../source/page-tree.ts';
import { deviceElementVars, elementIdHint, elementLang, MARKUP_PROMPT } from './device-request.ts';
import { figureType } from './figure-type.ts';
import { ownCodeHidden } from './own-styles.ts';
import { dropEditability, markDocObject, markStage, pageSizesRoot } from './root-marks.ts';
import { schemaFor } from './schemas.ts';
import { closedInItself, extractElement, scriptsOf, spliceFixes } from './written-markup.ts';

/**
 * Counted in characters of the string. A longer reply is cut at this length, not refused.
 */
export const MAX_DEVICE_ELEMENT_REPLY = 200_000;

/** Connects the form of a quiz or form to the place where its answers are kept. */
export type WireCapture = (form: string, title: string, kind: 'quiz' | 'form') => Promise<string>;

/**
 * `wire` is called for a quiz or form answered as JSON, and `check` for markup; neither is used on
 * the other path.
 */
export interface FinishSteps {
  wire: WireCapture;
  /** Mends what the page checks find. */
  check: (markup: string) => string;
  warn: (line: string) => void;
  /** Begins each line of the log. */
  tag: string;
}

/**
 * Either the element is done, or it has failed, or the model is needed again: `mend` carries the
 * syntax errors of its scripts, and `markup` the prompt with which to ask for the element as
 * markup.
 */
export type FinishedElement =
  | { done: true; outerHTML: string; usesRuntime?: true }
  | { failed: string }
  | { mend: string[] }
  | { markup: { prompt: string; vars: PromptVars } };

/**
 * Takes one of two paths. Markup is extracted, its scripts are parsed, and it is checked before
 * use; JSON goes through the reader and builder of its kind. Both end in `finished`. No state is
 * kept between rounds, so a later call has to bring the reply again along with `fix` or `markup`.
 */
export async function finishDeviceElement(
  payload: ElementJobPayload,
  body: ElementFinishBody,
  { wire, check, warn, tag }: FinishSteps,
): Promise<FinishedElement> {
  const reply = typeof body.reply === 'string' ? body.reply.slice(0, MAX_DEVICE_ELEMENT_REPLY) : '';
  const id = elementIdHint(payload.pendingId);
  // The flag wins over the schema, for a block that was sent back to be written as markup.
  const isMarkup = body.markup === true || !schemaFor(payload);
  if (isMarkup) {
    const element = extractElement(reply);
    if (!element) return { failed: 'empty' };
    const hasFix = typeof body.fix === 'string';
    const awaited = asyncifyStrayAwaits(element);
    // Fixes are put into the text after the awaits are mended, the same text whose errors the
    // earlier round reported.
    const markup = hasFix ? spliceFixes(awaited, body.fix!) : awaited;
    // Scripts without an error add nothing to the list, so its length is the number of broken
    // ones.
    const errors = scriptsOf(markup).flatMap(({ error }) => error ?? []);
    // Has to come before the request to mend. A fix is tried once; without this line, scripts that
    // stay broken would be sent back again and again.
    if (errors.length > 0 && hasFix) return { failed: 'failed' };
    if (errors.length > 0) {
      warn(`${tag} script-parse broken=${errors.length} — the device mends it`);
      return { mend: errors };
    }
    // The checks may change the markup, so closing it and looking for foreign hosts come after
    // them.
    const closed = closedInItself(check(markup), id);
    const { context, description } = payload;
    // The surrounding text is taken in full here, not in the shortened form that the model was
    // shown.
    const known = { markup: `${context.before}\n${context.after}`, words: description };
    if (closed && bringsForeign(parsePage(closed), known)) {
      warn(`${tag} names another host`);
      return { failed: 'failed' };
    }
    return closed ? finished(payload, closed, true) : { failed: 'failed' };
  }

  const answer = firstJson(reply);
  const { geometry, surface } = payload;
  // The spot is passed on for slides alone, as in the message to the model. Where no language is
  // recognised, the builder gets `en`.
  const options: ElementBuildOptions = {
    id,
    lang: elementLang(payload) ?? 'en',
    surface,
    ...(geometry && surface === 'deck' && { spot: geometry }),
  };
  const html = await buildDeviceElement(payload, answer, options, wire);
  if (html) return finished(payload, html, false);
  warn(`${tag} unreadable ${answerShape(answer)} replyChars=${reply.length}`);
  // Reached just when nothing could be built. The answer may be missing altogether, hence the
  // optional access.
  if (payload.kind === 'block' && (answer as { type?: unknown } | undefined)?.type === 'other')
    return { markup: { prompt: MARKUP_PROMPT, vars: deviceElementVars(payload, true) } };
  return { failed: 'empty' };
}

/** Nothing when the answer can't be read. */
export async function buildDeviceElement(
  payload: Pick<ElementJobPayload, 'kind' | 'source' | 'description'>,
  answer: unknown,
  options: ElementBuildOptions,
  wire: WireCapture,
): Promise<string | undefined> {
  // A quiz or form is built first, then wired, then wrapped. When the answer can't be read,
  // `block` is undefined and the optional call skips its arguments too, so `wire` isn't called for
  // it.
  const { kind } = payload;
  if (kind === 'quiz' || kind === 'form') {
    const block = CAPTURES[kind](answer, options);
    return block?.wrap(await wire(block.form, block.title, kind));
  }
  // Figures are looked up by their type and other kinds by their own name. A name without an
  // entry, such as `drawing`, gives `undefined` and no error.
  return BUILT[kind === 'figure' ? figureType(payload) : kind]?.(answer, options);
}

/** The form of an answer, for the log: never its words. */
export function answerShape(answer: unknown): string {
  if (answer === null || answer === undefined) return 'json=none';
  if (typeof answer !== 'object' || Array.isArray(answer))
    return `json=${Array.isArray(answer) ? 'array' : typeof answer}`;
  // For example, `{type: 'bar', title: 'Miles', rows: [1, 2], n: 3}` becomes `type=bar
  // title:s,rows:[2],n:number`.
  const { type, ...fields } = answer as Record<string, unknown>;
  const shapes = Object.entries(fields)
    .slice(0, 12)
    .map(([name, value]) => {
      const shape = Array.isArray(value) ? `[${value.length}]` : typeof value === 'string' ? 's' : typeof value;
      // Field names come from the model as well, so they are stripped to word characters and cut
      // to 16, which keeps the log on one line.
      return `${name.replace(/\W/g, '').slice(0, 16)}:${shape}`;
    });
  return `type=${typeof type === 'string' ? type.replace(/[^a-z-]/gi, '').slice(0, 20) : '-'} ${shapes.join(',')}`;
}

/**
 * `undefined` means that the answer couldn't be read.
 */
type Build = (answer: unknown, options: ElementBuildOptions) => string | undefined;

/** A reader and the builder of what it reads. */
function built<Spec>(
  read: (answer: unknown) => Spec | undefined,
  build: (spec: Spec, options: ElementBuildOptions) => string,
): Build {
  // The builder runs just on what the reader has accepted, so it needn't handle a missing spec.
  return (answer, options) => {
    const spec = read(answer);
    return spec && build(spec, options);
  };
}

/**
 * Kinds and figure types share this table, so a new figure type must not bear the name of a kind.
 */
const BUILT: Readonly<Record<string, Build>> = {
  table: built(readTableSpec, buildTable),
  chart: built(readChartSpec, buildChart),
  diagram: built(readDiagramSpec, buildDiagram),
  block: built(readBlockSpec, buildBlock),
  game: built(readGameSpec, buildGame),
  graph: built(readGraphSpec, buildGraphFigure),
  venn: built(readVennSpec, buildVennFigure),
  'floor-plan': built(readFloorPlanSpec, buildFloorPlanFigure),
  geometry: built(readGeometrySpec, buildGeometryFigure),
};

/**
 * Kept apart from `BUILT` because these give a block, not finished HTML: its form has to be wired
 * before it can be wrapped.
 */
const CAPTURES: Record<
  'quiz' | 'form',
  (answer: unknown, options: ElementBuildOptions) => CaptureBlock | undefined
> = {
  quiz(answer, options) {
    const spec = readQuizSpec(answer);
    return spec && buildQuiz(spec, options);
  },
  form(answer, options) {
    const spec = readFormSpec(answer);
    return spec && buildForm(spec, options);
  },
};

/**
 * Has no `g` flag, so repeated tests don't depend on where the last match ended.
 */
const BOOT = /LXReactiveRuntime\s*\.\s*boot\s*\(/;

/**
 * Last step of both paths. Each call takes the HTML that the one before returned. `isWritten` is
 * true for a model's own markup, whose code gets a treatment that built elements skip.
 */
function finished(
  { kind, surface, pendingId }: ElementJobPayload,
  html: string,
  isWritten: boolean,
): FinishedElement {
  let outerHTML = dropEditability(html);
  if (surface === 'doc' && kind !== 'chart') outerHTML = markDocObject(outerHTML, kind);
  if (elementOnStage(kind)) outerHTML = pageSizesRoot(markStage(outerHTML, kind), surface);
  if (isWritten) outerHTML = ownCodeHidden(outerHTML);
  if (kind === 'diagram')
    outerHTML = completeDrawMarkup(outerHTML, { idPrefix: `d${elementIdHint(pendingId)}` });
  // Tested on the final HTML, after all changes. Without a boot call the field is left out, not
  // set to false.
  return { done: true, outerHTML, ...(BOOT.test(outerHTML) && { usesRuntime: true as const }) };
}
