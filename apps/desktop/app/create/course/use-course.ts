// Keeps the course of one folder for a screen. Only the newest read of the folder that is shown may set it.
import { useEffect, useRef, useState } from 'react';
import { type CourseArtifact, type CourseChange, fetchCourse, patchCourse } from './course.ts';

export interface Course {
  artifact: CourseArtifact | null;
  loading: boolean;
  /** The changed course; null when the change failed. */
  patch(change: CourseChange): Promise<CourseArtifact | null>;
  refresh(): void;
}

/** Another `refreshKey` reads it again. */
export function useCourse(folderId: string | null, refreshKey?: unknown): Course {
  const [artifact, setArtifact] = useState<CourseArtifact | null>(null);
  const [loading, setLoading] = useState(false);
  const [refreshes, setRefreshes] = useState(0);
  const current = useRef(folderId);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key and the counter only say when to read again.
  useEffect(() => {
    current.current = folderId;
    setArtifact((kept) => (kept?.folderId === folderId ? kept : null));
    setLoading(folderId !== null);
    if (!folderId) return;
    const reading = new AbortController();
    void fetchCourse(folderId, reading.signal).then((read) => {
      if (reading.signal.aborted) return;
      setArtifact(read);
      setLoading(false);
    });
    return () => reading.abort();
  }, [folderId, refreshKey, refreshes]);

  async function patch(change: CourseChange): Promise<CourseArtifact | null> {
    const changed = folderId ? await patchCourse(folderId, change) : null;
    if (changed && current.current === folderId) setArtifact(changed);
    return changed;
  }

  return { artifact, loading, patch, refresh: () => setRefreshes((count) => count + 1) };
}
