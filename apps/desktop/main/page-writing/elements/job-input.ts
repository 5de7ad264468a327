// What is asked for at a placeholder, made sure of.
import { climbs } from '#shared/files/drive-path.ts';
import {
  type ElementContext,
  type ElementJobInput,
  LONGEST_DESCRIPTION,
} from '#shared/page/making/element-job.ts';
import { elementKind, elementReadsDataset, elementSource } from '#shared/page/making/element-kinds.ts';
import { objectIn } from '#shared/values/given.ts';

/**
 * Being a string, it can be told from a good input by typeof, which begin does before it answers
 * 400 with the name.
 */
export type RefusedField = 'pagePath' | 'pendingId' | 'kind' | 'description';

/** The name of a field when that one can't be. */
export function elementJobInput(body: Record<string, unknown>): ElementJobInput | RefusedField {
  // Slashes in front go before the checks, so /~local/Plan.html is tested and returned as
  // ~local/Plan.html. A path over 1024 characters is cut first and passes only if what is left
  // still ends in .html or .htm.
  const pagePath = text(body.pagePath, 1024).replace(/^\/+/, '');
  if (!pagePath || climbs(pagePath) || /[\0\\]/.test(pagePath) || !/\.html?$/i.test(pagePath))
    return 'pagePath';
  const pendingId = text(body.pendingId, 64);
  if (!/^lxp_[\w-]{6,48}$/.test(pendingId)) return 'pendingId';
  const kind = elementKind(text(body.kind, 32))?.kind;
  if (!kind) return 'kind';
  const description = text(body.description, LONGEST_DESCRIPTION).trim();
  if (!description) return 'description';

  const dataset = elementReadsDataset(kind) ? text(body.dataset, 200) : '';
  const source = elementSource(kind, text(body.source, 24));
  const { w, h } = objectIn(body.geometry);
  // A missing width gives NaN, which fails the comparison, and geometry is left out whole. A bad
  // height costs less: width 640 with height auto gives w 640 and h 0.
  const width = Number(w);
  return {
    pagePath,
    pendingId,
    kind,
    description,
    ...(dataset && { dataset }),
    ...(source && { source }),
    surface: body.surface === 'deck' || body.surface === 'page' ? body.surface : 'doc',
    context: contextIn(objectIn(body.context)),
    ...(width > 0 && Number.isFinite(width) && { geometry: { w: width, h: finite(h) } }),
  };
}

/**
 * Class names that come out empty are dropped before the twelve are counted, so they take up no
 * places.
 */
function contextIn(context: Record<string, unknown>): ElementContext {
  const classes = Array.isArray(context.classes) ? context.classes : [];
  return {
    // What stands nearest to the placeholder says most.
    before: text(context.before, Number.POSITIVE_INFINITY).slice(-3000),
    after: text(context.after, 1200),
    heading: text(context.heading, 300),
    title: text(context.title, 300),
    lang: text(context.lang, 12),
    classes: classes
      .map((name) => text(name, 60))
      .filter(Boolean)
      .slice(0, 12),
    pageHasBoot: context.pageHasBoot === true,
  };
}

/**
 * Numbers are taken as well, so 12 becomes '12'. Anything else, null and objects included, gives
 * an empty string, and a required field is refused for that.
 */
function text(value: unknown, most: number): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).slice(0, most) : '';
}

function finite(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? number : 0;
}
