// Reaches every run of a document, wherever it stands: in cells, in what cells hold, in notes and in running heads.
import type { DocxBlock, DocxParagraph, DocxRun } from '#shared/exports/docx-model.ts';

/** In the order of the document. */
export function* runsOf(blocks: readonly DocxBlock[]): Generator<DocxRun> {
  for (const block of blocks) {
    if (block.kind === 'paragraph') yield* withNotes(block.runs);
    else if (block.kind === 'table') {
      for (const { cells } of block.rows) {
        for (const cell of cells) {
          yield* withNotes(cell.runs);
          yield* runsOf(cell.blocks ?? []);
        }
      }
    } else if (block.heads) {
      yield* runsOf(block.heads.header);
      yield* runsOf(block.heads.footer);
    }
  }
}

function* withNotes(runs: readonly DocxRun[]): Generator<DocxRun> {
  for (const run of runs) {
    yield run;
    if (run.note) yield* runsOf(run.note);
  }
}

/** The same blocks with other runs, and whatever `changed` makes of each paragraph. */
export function changeRuns(
  blocks: readonly DocxBlock[],
  change: (run: DocxRun) => DocxRun,
  changed: (paragraph: DocxParagraph) => DocxBlock = (paragraph) => paragraph,
): DocxBlock[] {
  const inside = (inner: readonly DocxBlock[]) => changeRuns(inner, change, changed);
  const changeAll = (runs: readonly DocxRun[]) =>
    runs.map((run) => change(run.note ? { ...run, note: inside(run.note) } : run));
  return blocks.map((block): DocxBlock => {
    if (block.kind === 'paragraph') return changed({ ...block, runs: changeAll(block.runs) });
    if (block.kind === 'section') {
      const { heads } = block;
      if (!heads) return block;
      return { ...block, heads: { ...heads, header: inside(heads.header), footer: inside(heads.footer) } };
    }
    const rows = block.rows.map(({ cells }) => ({
      cells: cells.map((cell) => ({
        ...cell,
        runs: changeAll(cell.runs),
        ...(cell.blocks && { blocks: inside(cell.blocks) }),
      })),
    }));
    return { ...block, rows };
  });
}
