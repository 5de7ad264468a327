// The collected answers that are worth a look: those of the form that has heard from people, and whose page is still there.

export interface AnswersTarget {
  /** The page whose form has collected them. */
  pageId: string;
  datasetId: string;
  filePath: string | null;
  name: string | null;
  /** Never 0. Test answers don't count. */
  realCount: number;
}

interface AnswersRecord {
  createdFromPageId?: unknown;
  realCount?: unknown;
  sourcePage?: { deleted?: unknown; filePath?: unknown; title?: unknown; name?: unknown } | null;
}

/** The first of `ids` that has any. `datasets` are records of the service. */
export function pickAnswersTarget(datasets: unknown, ids: unknown): AnswersTarget | null {
  if (!Array.isArray(datasets) || !Array.isArray(ids)) return null;
  const records = new Map<unknown, AnswersRecord>(
    datasets.flatMap((record) => (typeof record?.id === 'string' ? [[record.id, record]] : [])),
  );
  for (const datasetId of ids) {
    const { createdFromPageId: pageId, realCount: count, sourcePage } = records.get(datasetId) ?? {};
    if (typeof pageId !== 'string' || !pageId) continue;
    const realCount = Number(count ?? 0) || 0;
    if (realCount <= 0 || sourcePage?.deleted === true) continue;
    return {
      pageId,
      datasetId,
      filePath: wordsOf(sourcePage?.filePath),
      name: wordsOf(sourcePage?.title) ?? wordsOf(sourcePage?.name),
      realCount,
    };
  }
  return null;
}

function wordsOf(value: unknown): string | null {
  return typeof value === 'string' && value.trim() ? value : null;
}
