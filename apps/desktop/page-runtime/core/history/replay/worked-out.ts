/**
 * What changes by itself after a step: the results and charts of a sheet, with each figure that others write, and pictures, equations and
 * charts, which are stored or drawn once they are put in. That is no change of others which a step would have to leave alone.
 */
import { SHEET_CHART_ATTR } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { CHART_ATTRS } from '#shared/charts/table/markers.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '#shared/sheets/grid-attrs.ts';

/** One side of a step, with the results and drawings that stand there `now`. */
export function withResultsOf(now: string, html: string): string {
  if (now.startsWith('<figure') && CHART.test(now)) {
    const drawing = DRAWING.exec(now)?.[0];
    return drawing ? html.replace(DRAWING, () => drawing) : html;
  }
  if (!now.includes(FORMULA)) return html;
  const there = new Map(
    Array.from(now.matchAll(CELL), ([, tag, result]) => [idIn(tag!), { tag: tag!, result: result! }]),
  );
  return html.replace(CELL, (cell, tag: string) => {
    const id = idIn(tag);
    const is = id && there.get(id);
    if (!is) return cell;
    const formula = OWN_FORMULA.exec(tag)![0];
    const isSame = withoutResult(tag) === withoutResult(is.tag);
    return (isSame ? is.tag.replace(OWN_FORMULA, () => formula) : tag) + is.result;
  });
}

/**
 * What a step has put in, and takes out again, may have changed by itself since: a picture lies beside the page by now, and has an id, and an
 * equation or a chart is drawn. Answers what was `written`, with these as they are `now`.
 */
export function withDrawnOf(now: string, written: string, wanted: string): string {
  const [stay, known] = [idsIn(wanted), idsIn(written)];
  return [PICTURE, EQUATION, DRAWN_CHART].reduce((html, drawn) => {
    const bare = (one: string) => one.replace(ID, '');
    const all = now.match(drawn) ?? [];
    // The same picture may stand beside it, as where one was duplicated: only one that the step doesn't know can be it under another id.
    const there = new Map(
      all.flatMap((one) => {
        const id = idIn(one) ?? '';
        return (known.has(id) || stay.has(id) ? [id] : [bare(one), id]).map((name) => [name, one]);
      }),
    );
    return html.replace(drawn, (one) => {
      const id = idIn(one);
      const goes = id !== undefined && !stay.has(id);
      const is = goes && (there.get(id) ?? there.get(bare(one)));
      // Another formula is somebody's.
      return is && TEX.exec(is)?.[0] === TEX.exec(one)?.[0] ? is : one;
    });
  }, written);
}

const PICTURE = /<(?:img|source|track)\b[^<>]*>/g;
const EQUATION = /<(span|div)\b(?:[^<>"]|"[^"]*")* data-lx-equation=(?:[^<>"]|"[^"]*")*>.*?<\/\1>/gs;
const TEX = / data-lx-tex="[^"]*"/;
/** From the start of its figure on. Its title stands behind it. */
const DRAWN_CHART = new RegExp(
  `<figure\\b[^<>]* (?:${CHART_ATTRS.viz}|${SHEET_CHART_ATTR})[ =>](?:(?!</figure>).)*?<svg\\b.*?</svg>`,
  'gs',
);

function idIn(tag: string): string | undefined {
  return ID.exec(tag)?.[1];
}

function idsIn(html: string): Set<string> {
  return new Set(Array.from(html.matchAll(IDS), ([, id]) => id!));
}

function withoutResult(tag: string): string {
  return tag.replace(OWN_FORMULA, '').replace(RESULT, '');
}

const CHART = new RegExp(`^<[^<>]* ${SHEET_CHART_ATTR}[ =>]`);
const DRAWING = /<svg\b.*<\/svg>/s;

const FORMULA = ` ${GRID_ATTRS.formula}="`;
/** With a formula: its tag, and what it shows. */
const CELL = new RegExp(
  `(<t[dh]\\b(?:[^<>"]|"[^"]*")*?${FORMULA}[^"]*"(?:[^<>"]|"[^"]*")*>)(.*?)(?=</t[dh]>)`,
  'gis',
);
const OWN_FORMULA = new RegExp(`${FORMULA}[^"]*"`);
const RESULT = new RegExp(` (?:${GRID_ATTRS.value}|${GRID_ATTRS.error}|${GRID_NUM_ATTR})="[^"]*"`, 'g');
const ID = new RegExp(` ${ELEMENT_ID_ATTR}="([^"]*)"`);
const IDS = new RegExp(ID, 'g');
