// Somebody may not write in a page any more, or not see it, and has written in it what its file didn't take. That is kept on this
// device, and can become a page of their own.
import { detectLocale, translateStandalone } from '../../../core/words/translate.ts';
import {
  activeWorkspace,
  allWorkspaces,
  type WorkspaceSummary,
} from '../../../core/workspace/active-workspace.ts';
import { clearDraft, draftDisplayName, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { createNamedPage, openToWrite } from '../../files/new-page.ts';
import { switchToWorkspace } from '../../workspaces/switch-workspace.ts';
import { livePage } from '../live-page.ts';
import { openWhenMade } from '../open-when-made.ts';
import { draftBeyond } from './kept-draft.ts';

/** Whether words are kept that the page's file lacks, as far as the person may read it. */
export async function isMoreKeptThanSaved(filePath: string): Promise<boolean> {
  if (!readDraft(filePath)) return false;
  const file = await window.veskarune.readFile(filePath).catch(() => null);
  if (!file?.success || typeof file.content !== 'string') return true;
  return (await draftBeyond(filePath, file.content)) !== null;
}

/** Rejects when it can't be made: then all of it is still kept. */
export async function makeOwnPage(filePath: string): Promise<void> {
  const draft = readDraft(filePath);
  const place = ownPlace();
  if (!draft || !place) throw new Error('there is nothing to make a page of, or no place for it');
  const open = openWhenMade(async (path) => {
    if (place.id !== activeWorkspace.get()?.id) await switchToWorkspace(place);
    await openToWrite(path);
  });
  const words = { t: translateStandalone, locale: detectLocale() };
  const name = draftDisplayName(filePath);
  const openOwn = async (path: string) => {
    const page = livePage();
    // It would keep the same words once more when it closes.
    if (page?.filePath === filePath) page.savedEdition = page.edition;
    clearDraft(draft);
    await open(path);
  };
  // Its scripts are still those of the others who have written there.
  const made = await createNamedPage(place.slug, name, words, draft.content, openOwn, filePath);
  if (!made) throw new Error('the page could not be made');
}

/** Where nobody else sees it, if there is such a place. */
function ownPlace(): WorkspaceSummary | null | undefined {
  const [active, all] = [activeWorkspace.get(), allWorkspaces.get()];
  const personal = all.find(({ kind }) => kind === 'PERSONAL');
  return personal ?? [active, ...all].find((one) => one && one.role !== 'VIEWER');
}
