/**
 * What Vyr would make at a place, as it answers:
 *
 *   ::: chart Visitors of the fair by month {dataset="Visitors"}
 *   ::: image The quay at dawn {source=search}
 *
 * An answer is read while it still arrives.
 */
import { type ElementKindId, elementKind } from '#shared/page/making/element-kinds.ts';
import { type CreateRow, isBlankDrawing } from './create-rows.ts';

export interface BlockIdea {
  kind: ElementKindId;
  source?: string;
  dataset?: string;
  description: string;
}

export function parseIdeas(reply: string): BlockIdea[] {
  return reply.split('\n').flatMap((line) => {
    const [, name = '', said = ''] = LINE.exec(line) ?? [];
    const kind = elementKind(name)?.kind;
    const attributes = ATTRIBUTES.exec(said);
    const description = said.slice(0, (attributes ?? UNFINISHED.exec(said))?.index).trim();
    if (!kind || !description) return [];
    const source = /\bsource\s*=\s*"?([a-z-]+)/.exec(attributes?.[1] ?? '')?.[1];
    const dataset = /\bdataset\s*=\s*"([^"]+)"/.exec(attributes?.[1] ?? '')?.[1];
    return [{ kind, description, ...(source && { source }), ...(dataset && { dataset }) }];
  });
}

/** For each idea the row that makes it; none when the rows of its kind are taken. */
export function rowsOfIdeas(
  rows: readonly CreateRow[],
  ideas: readonly BlockIdea[],
): (CreateRow | undefined)[] {
  const left = new Set(rows.filter((row) => !isBlankDrawing(row)));
  return ideas.map(({ kind, source }) => {
    const own = [...left].filter((row) => row.kind === kind);
    const row = own.find((each) => !source || !each.source || each.source === source) ?? own[0];
    if (row) left.delete(row);
    return row;
  });
}

/** Rows that an idea speaks for come first, in the order of the ideas. */
export function rankCreates(rows: readonly CreateRow[], ideas: readonly BlockIdea[]): CreateRow[] {
  return [...new Set([...rowsOfIdeas(rows, ideas).filter((row) => row !== undefined), ...rows])];
}

const LINE = /^\s*:::\s*([a-z-]+)\s+(.*)$/;
const ATTRIBUTES = /\{((?:[^{}"]|"[^"]*")*)\}\s*$/;
/** Its brace is not closed yet. */
const UNFINISHED = /\{(?:[^{}"]|"[^"]*("|$))*$/;
