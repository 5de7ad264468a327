// The tools of an open document, with what they need of the workspace. They come once the document shows.
import { type ReactNode, useState } from 'react';
import { isHtmlName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { createNamedFile } from '../../drive/files/new-file.ts';
import { type ChipFolder, chipFiles } from '../../editor/aids/chip-dialogs.tsx';
import type { DeskPage } from '../../editor/shell-frame/desk-page.ts';
import { DocumentTools, type ToolDoors } from '../../toolbars/tools/document-tools.tsx';
import { readWholePage } from '../ai-runs/land-edit.ts';
import { placePage } from '../files/create-folder.ts';
import { folderBeside } from '../files/folder-beside.ts';
import { pageMade } from '../files/new-page.ts';
import { takeCompanions } from '../files/page-companions.ts';
import { pageIdentity } from './changes/page-identity.ts';
import { openFile } from './open-file.ts';
import { handleOpenFilePath } from './open-file-path.ts';
import { openWhenMade } from './open-when-made.ts';

const PageView = lazyNamed(() => import('../../toolbars/tools/activity/page-views.tsx'), 'PageView');

interface OpenPageToolsProps {
  page: DeskPage;
  readFolders(): Promise<ChipFolder[]>;
}

export function OpenPageTools({ page, readFolders }: OpenPageToolsProps): ReactNode {
  // Made once, on the first render, so the tools get the same object for as long as they are
  // mounted. It keeps the `readFolders` of that render; whatever else may change has to be read
  // inside the doors when they are used.
  const [doors] = useState(() => toolDoors(readFolders));
  // The view needs an id and isn't shown in a local context. Its code is loaded only when both
  // conditions are met.
  const pageId = useStore(pageIdentity, (identity) => identity.pageId);
  return (
    <>
      <DocumentTools page={page} doors={doors} />
      {pageId && !isLocalContext() && <PageView pageId={pageId} />}
    </>
  );
}

function toolDoors(readFolders: () => Promise<ChipFolder[]>): ToolDoors {
  return {
    // A getter, so the one lasting object still gives the name of whoever is signed in at the
    // time, or an empty string for nobody.
    get author() {
      return session.get().user?.displayName ?? '';
    },
    async otherDocuments() {
      const files = chipFiles(await readFolders(), openFile.get()?.filePath ?? '');
      // A file without a stated kind counts as a document; other kinds, and names that aren't
      // HTML, drop out.
      const documents = files.filter(({ path, pageKind = 'doc' }) => isHtmlName(path) && pageKind === 'doc');
      return documents.map(({ path }) => ({ path, name: nameOf(path) }));
    },
    async readPage(path) {
      const file = await readWholePage(path);
      // A page that can't be read and one that is no document end alike, so a caller gets the text
      // of a document or an error.
      if (!file || pageKindOfHtml(file.text) !== 'doc') throw new Error('no document');
      return file.text;
    },
    pageId: () => pageIdentity.get().pageId,
    async openBeside(name, content) {
      // This has to come before the first await: it notes where the person is now. Called later,
      // it would take the place they had moved on to for the one where they asked, and open the
      // page over it.
      const open = openWhenMade();
      const after = openFile.get()?.filePath ?? '';
      const wanted = fileNameFrom(name) || 'Document';
      // An answer without a path becomes an error, which ends `openBeside` before companions are
      // taken or anything is opened.
      const make = async (folder: string, fileName: string): Promise<string> => {
        const file = await createNamedFile(folder, fileName, { content, after });
        if (!file.path) throw new Error(file.error ?? 'the file could not be made');
        return file.path;
      };
      // Beside a page that has a folder to itself, the new one gets one, too.
      const [own, beside] = [parentOf(after), folderBeside(after)];
      // For the wanted name "Plan", equal folders give "Plan.html" right in that folder. Otherwise
      // `placePage` settles the folder and the file name and has `make` create the file there.
      const path = await (own === beside ? make(own, `${wanted}.html`) : placePage(beside, wanted, make));
      // Companions are awaited before the page opens, so that it doesn't show without them.
      await takeCompanions(after, path);
      pageMade(path);
      await open(path);
    },
    openPage: (path) => void handleOpenFilePath(path, { explicit: true }),
  };
}

/** A folder's main page is called after its folder. */
function nameOf(path: string): string {
  // "ws/Trip/index.html" gives "Trip", while "ws/Trip/Notes.htm" gives "Notes".
  const leaf = leafOf(path);
  return /^index\.html?$/i.test(leaf) ? leafOf(parentOf(path)) : leaf.replace(/\.html?$/i, '');
}
