// What the person is told while the service checks the open page, and once it has mended something in it.
import { useCallback, useMemo, useState } from 'react';

export interface PageVerification {
  /** Anything else than these two: it has ended, and `classes` are what is wrong with the page. */
  status: 'verifying' | 'fixed' | (string & {});
  jobId: string;
  /** The kinds of problem that were found or mended. */
  classes: string[];
}

export type CheckNotice =
  | { kind: 'checking' }
  | {
      kind: 'fixed';
      id: string;
      count: number;
      classes: string[];
      /** The page was changed on the service, and what is open is older. */
      reload: boolean;
    };

export interface PageCheckOptions {
  filePath: string | null;
  pageVerify: { verify: PageVerification | null };
  /** The path of a page that the service has changed. */
  verifyUpdatedPath: string | null;
  reload(): void;
  /** Forgets `verifyUpdatedPath`. */
  dismissReload(): void;
}

export function usePageCheckNotice(options: PageCheckOptions): {
  notice: CheckNotice | null;
  onReload(): void;
  onDismiss(): void;
} {
  const { filePath, pageVerify, verifyUpdatedPath, reload, dismissReload } = options;
  const { verify } = pageVerify;
  const [answered, setAnswered] = useState<ReadonlySet<string>>(new Set());
  const notice = useMemo(
    () => checkNotice(filePath, verify, verifyUpdatedPath, answered),
    [filePath, verify, verifyUpdatedPath, answered],
  );
  const answer = useCallback(() => {
    if (notice?.kind === 'fixed') setAnswered((ids) => new Set([...ids, notice.id]));
  }, [notice]);
  return {
    notice,
    onReload() {
      answer();
      reload();
    },
    onDismiss() {
      answer();
      if (notice?.kind === 'fixed' && notice.reload) dismissReload();
    },
  };
}

export function checkNotice(
  filePath: string | null,
  verify: PageVerification | null,
  updatedPath: string | null,
  answered: ReadonlySet<string>,
): CheckNotice | null {
  if (!filePath) return null;
  if (verify?.status === 'verifying') return { kind: 'checking' };
  const isUpdated = updatedPath === filePath;
  const isFixed = verify?.status === 'fixed';
  const id = isFixed ? `${filePath}#${verify.jobId}` : `${filePath}#updated`;
  if ((!isFixed && !isUpdated) || answered.has(id)) return null;
  const classes = verify?.classes ?? [];
  return { kind: 'fixed', id, count: Math.max(1, classes.length), classes, reload: isUpdated };
}
