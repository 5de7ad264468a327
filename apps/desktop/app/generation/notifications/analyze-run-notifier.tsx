// Tells a person that the analysis of their answers is ready. It shows nothing on the page.
import { useJob } from '../../core/service/follow-job.ts';
import { useStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { askAnswers } from '../../responses/screen/ask-answers.ts';
import { responsesBase } from '../../responses/screen/scope.ts';
import { fieldsOf, QUIETLY } from '../persistence/generation-marker.ts';
import { analysedPages } from './analysis-watch.ts';
import { notifyGenFinished } from './finished.ts';

const POLL_MS = 8000;

export function AnalyzeRunNotifier(): null {
  const pages = useStore(analysedPages);
  useJob(pages.size > 0 ? [...pages].join(' ') : null, {
    everyMs: POLL_MS,
    ask: () => Promise.all([...pages].map(async (page) => ((await hasWork(page)) ? [] : [page]))),
    hear(atWork) {
      const done = atWork.flat();
      if (done.length === 0) return undefined;
      analysedPages.update((now) => new Set([...now].filter((page) => !done.includes(page))));
      return true;
    },
  });
  return null;
}

/** By their ids, how the runs stood when they were last seen. */
const seen = new Map<string, string>();

/** Announces what has ended since. A page that can't be asked about may still have work. */
async function hasWork(pageId: string): Promise<boolean> {
  const base = responsesBase({ type: 'page', id: pageId });
  const { runs } = await fieldsOf(askAnswers(base, 'GET /analysis/runs', {}, QUIETLY));
  if (!Array.isArray(runs)) return true;
  for (const { runId, status } of runs) {
    const before = seen.get(runId);
    seen.set(runId, status);
    if (status === 'done' && before !== undefined && before !== 'done') {
      notifyGenFinished({
        title: t('publish.analyzeNotifyTitle'),
        body: t('publish.analyzeNotifyBody'),
      });
    }
  }
  return runs.some(({ status }) => status === 'queued' || status === 'running');
}
