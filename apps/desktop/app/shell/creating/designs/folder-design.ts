// A folder whose pages wear a design already: a page that is built there keeps it, or gets another one.
import { designWornBy, KEEPS_DESIGN } from '#shared/page/making/kit-request.ts';
import { apiBase } from '../../../core/service/api-address.ts';
import { createStore } from '../../../core/store.ts';
import { recordFlowAction } from '../../../create/run-log/run-log.ts';
import { pagesUnder } from '../../ai-runs/folder-pages.ts';
import { tellDesign } from './design-gallery.ts';

/** Asked when the folder that was chosen has a design already. */
export interface FolderDesignQuestion {
  folderPath: string;
  answer: 'reuse' | 'new' | null;
}

export const folderDesignQuestion = createStore<FolderDesignQuestion | null>(null);

/** Settles with the answer; null when the build has ended before. */
export function askAboutDesign(folderPath: string): Promise<FolderDesignQuestion['answer']> {
  folderDesignQuestion.set({ folderPath, answer: null });
  return new Promise((resolve) => {
    const end = folderDesignQuestion.subscribe(() => {
      const now = folderDesignQuestion.get();
      if (now?.folderPath === folderPath && !now.answer) return;
      end();
      resolve(now?.answer ?? null);
    });
  });
}

export function onChoose(answer: 'reuse' | 'new'): void {
  const question = folderDesignQuestion.get();
  if (!question || question.answer) return;
  folderDesignQuestion.set({ ...question, answer });
  if (answer === 'new') return;
  recordFlowAction('design_reuse');
  void tellDesign(question.folderPath, null, KEEPS_DESIGN);
}

/** Whether the folder's own pages wear a design that the gallery still has. */
export async function hasDesign(folderPath: string): Promise<boolean> {
  const found = await pagesUnder(folderPath);
  const own = Array.isArray(found) ? found.filter((name) => !name.includes('/')).slice(0, MOST_PAGES) : [];
  const pages = await Promise.all(
    own.map((name) => window.veskarune.readFile(`${folderPath}/${name}`).catch(() => null)),
  );
  const slug = pages.map((page) => designWornBy(page?.content ?? '')).find(Boolean);
  if (!slug) return false;
  const preview = `${apiBase()}/templates/${encodeURIComponent(slug)}/preview`;
  return fetch(preview, { credentials: 'include' }).then(
    ({ ok }) => ok,
    () => false,
  );
}

/** So many are looked at. */
const MOST_PAGES = 12;
