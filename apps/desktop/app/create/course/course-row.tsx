// The next-lesson row of a folder, fetched when the first folder is shown that could be a course.
import { type ReactNode, Suspense } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import type { NextLessonRowProps } from './next-lesson-row.tsx';

const NextLessonRow = lazyNamed(() => import('./next-lesson-row.tsx'), 'NextLessonRow');

export interface CourseRowProps extends Omit<NextLessonRowProps, 'folderId'> {
  folderPath: string;
  folders: readonly { path: string; id?: string }[];
}

export function CourseRow({ folderPath, folders, ...row }: CourseRowProps): ReactNode {
  const folderId = folders.find(({ path }) => path === folderPath)?.id;
  if (!folderId) return null;
  return (
    <Suspense fallback={null}>
      <NextLessonRow key={folderId} folderId={folderId} {...row} />
    </Suspense>
  );
}
