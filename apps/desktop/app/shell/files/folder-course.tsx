// The next-lesson row of the folder on screen, with the shell's ways to open a lesson and to make one. Only the service
// keeps courses.
import type { ReactNode } from 'react';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { translateStandalone } from '../../core/words/translate.ts';
import type { Lesson } from '../../create/course/course.ts';
import { CourseRow } from '../../create/course/course-row.tsx';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';
import { allPages } from '../../drive/model/listings.ts';
import { resolvePageId } from '../../drive/places/page-id.ts';
import { createInDrive, offersAiCreate } from '../creating/drive-create.ts';
import { handleOpenFilePath, wishToOpen } from '../open-page/open-file-path.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { createEmptyPage } from './new-page.ts';
import { folderTree } from './tree/folder-tree.ts';

export function FolderCourse({ folderPath }: { folderPath: string }): ReactNode {
  const words = useTranslation();
  const folders = useStore(folderTree, (tree) => tree.folders);
  const folder = folders.find(({ path }) => path === folderPath);
  // Also covers a folder that has left the tree while its row was still on screen.
  if (!folder || isLocalContext()) return null;

  // With AI on offer the lesson's prompt starts the creation and its name is not used. Otherwise
  // an empty page gets the name, and the prompt is dropped. There the folder goes through
  // placeNow, so the path is worked out when guardCreate runs the callback.
  const make = ({ name, prompt }: { name: string; prompt: string }): void => {
    if (offersAiCreate()) createInDrive('ai', folderPath, { source: 'course', initialPrompt: prompt });
    else guardCreate((placeNow) => void createEmptyPage(placeNow(folderPath), name, words), 'course');
  };
  // The refresh key is made of the names directly in the folder, so adding, removing or renaming
  // one changes it; a change deeper down does not.
  return (
    <CourseRow
      folderPath={folderPath}
      folders={folders}
      refreshKey={folder.tree.map(({ name }) => name).join('/')}
      onOpenLesson={(lesson) => void openLesson(folder, lesson)}
      onMakeLesson={folder.permissions?.create === false ? undefined : make}
    />
  );
}

/**
 * Fills the other fields that allPages takes with nothing, so that only the folder passed along
 * with it adds pages.
 */
const NO_TREE = { wsSlug: '', rootFiles: [], showAll: false, sharedRoots: [], sharedTrees: new Map() };

/** A lesson is known by its page's id only. The pages that are named like it are asked for theirs first. */
async function openLesson(folder: FolderEntry, { pageId, title }: Lesson): Promise<void> {
  // Taken before the first wait, so that it can tell afterwards whether this opening is still
  // wanted.
  const isWanted = wishToOpen();
  const pages = allPages({ ...NO_TREE, folders: [folder] });
  const paths = pages.map(({ path }) => path).filter(isHtmlName);
  const isNamedSo = (path: string): number => Number(path.includes(title));
  // The title only sets the order. For "Rain", "w/Rain.html" counts 1 and "w/Sun.html" 0, so Rain
  // is asked first; a renamed page is still found, only later.
  for (const path of paths.sort((a, b) => isNamedSo(b) - isNamedSo(a))) {
    const found = await resolvePageId(path);
    // Asked after each lookup, as the person may have moved on meanwhile. It ends without the
    // message below.
    if (!isWanted()) return;
    if (found?.id !== pageId) continue;
    await handleOpenFilePath(path, { explicit: true });
    return;
  }
  // Reached only when no page in the folder answered with the lesson's id.
  showToast(translateStandalone('course.lessonGone'), { kind: 'error' });
}
