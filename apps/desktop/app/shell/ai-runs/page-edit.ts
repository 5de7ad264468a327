// Changes of the open page that are made in its file while the person goes on writing: how the shell's page takes part.
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import type { EditSelection } from '#shared/page/making/page-edit-job.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { toEditorFrame } from '../../editor/frame/frame-target.ts';
import { createPageEdits, type Landing, type PageEditOutcome } from '../../generation/page-edit/edit-run.ts';
import { startPageEdit } from '../../generation/page-edit/start-edit.ts';
import { soleHolder } from '../../page-copy/id-index.ts';
import { textWithTagIds } from '../../page-copy/write-page.ts';
import { tellArrival } from '../open-page/changes/arrivals.ts';
import { livePageCopy } from '../open-page/changes/page-copy.ts';
import { adoptOpenFileBytes, showEditedFile } from '../open-page/changes/reload-page.ts';
import { isUnsaved, type LivePage, livePage } from '../open-page/live-page.ts';
import { holdAutosave, pageEdited } from '../open-page/saving/autosave.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { NO_REVISION } from '../open-page/together/kept-by-room.ts';
import { awaitVyrsChange, endAwaiting, keepVyrsStep, reopenWithStep } from './edit-step.ts';
import { elementNamedIn } from './element/named-element.ts';
import { shownSlide } from './shown-slide.ts';

let held: LivePage | null = null;

export const pageEdits = createPageEdits({
  current() {
    const page = livePage();
    return page && { filePath: page.filePath, content: isUnsaved(page) ? page.text() : page.saved.text };
  },
  prepare,
  async readServer(pagePath) {
    const answer = await window.veskarune.readFile(pagePath);
    return answer.success && typeof answer.content === 'string' ? answer.content : null;
  },
  reloadFromServer,
  sendToFrame: toEditorFrame,
  holdSaving(pagePath) {
    const page = livePage();
    held = page?.filePath === pagePath ? page : null;
    if (!held) return () => {};
    const goOnSaving = holdAutosave(held);
    awaitVyrsChange(held);
    return () => {
      endAwaiting();
      goOnSaving();
    };
  },
  heldPath: () => (held === livePage() ? (held?.filePath ?? null) : null),
  slideOnStage() {
    const slide = shownSlide();
    return slide && pageKindOfHtml(livePage()?.text() ?? '') === 'slides' ? { slide } : null;
  },
  partNamed(request) {
    const doc = livePageCopy()?.copy.source.current?.doc;
    return (doc && elementNamedIn(doc, request, shownSlide())?.id) ?? null;
  },
  keepStep: keepVyrsStep,
  bringsEdits: () => !isLocalContext(),
});

/** Settles when the change is in the page, or won't come. */
export function changeInPlace(prompt: string, selection?: EditSelection): Promise<PageEditOutcome> {
  return startPageEdit(pageEdits, { prompt, selection });
}

/** The file may name its elements otherwise than the frame does, or not at all. */
async function prepare(ids: readonly string[]): Promise<string | null> {
  if (!(await flushPendingSave())) return null;
  const page = livePageCopy();
  const source = page?.copy.source.current;
  if (!page || !source) return page?.saved.text ?? null;
  const isNamed = (id: string) => !soleHolder(source.doc, id) || page.saved.text.includes(`"${id}"`);
  if (ids.every(isNamed)) return page.saved.text;
  const text = textWithTagIds(source);
  if (page.saved.revision === NO_REVISION) {
    // Others may be writing in it at this moment: it goes the way of all changes.
    page.take(text, 'ids');
    pageEdited(page);
    return (await flushPendingSave()) ? page.saved.text : null;
  }
  const revision = page.saved.revision ?? undefined;
  const answer = await window.veskarune.writeFile(page.filePath, text, revision).catch(() => null);
  if (!answer?.success) return null;
  const saved = { text, revision: answer.revision ?? null };
  if (isUnsaved(page)) page.saved = saved;
  else adoptOpenFileBytes(page, saved, 'ids');
  return text;
}

/** New scripts run only in a page that starts afresh. */
async function reloadFromServer(pagePath: string): Promise<Landing> {
  const page = livePage();
  const before = page?.saved.text ?? '';
  const landing = await showEditedFile(pagePath);
  const after = livePage()?.saved.text ?? '';
  // What a room brings tells of itself.
  const isFromFile = page !== null && livePage() === page && page.saved.revision !== NO_REVISION;
  if (isFromFile && (landing === 'shown' || landing === 'merged')) tellArrival(before, after);
  if (landing === 'shown' && scriptsOf(before) !== scriptsOf(after))
    await reopenWithStep(pagePath, { before, after });
  return landing;
}

function scriptsOf(html: string): string {
  return (html.match(/<script\b[\s\S]*?<\/script\s*>/gi) ?? []).join('\n');
}
