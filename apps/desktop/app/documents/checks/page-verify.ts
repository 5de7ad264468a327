// The service checks pages by itself. This asks what it has found in the open one, and follows a check that still runs.
import { useEffect, useState } from 'react';
import { inLocalWorkspaceView } from '../../core/host/host.ts';
import { ask } from '../../core/service/ask.ts';
import type { PageVerification } from './check-notice.ts';

const ASK_AGAIN_MS = 4000;
/**
 * With the pauses between them, 30 asks follow a check for 29 × 4 s, just under two minutes, plus
 * the time the replies take.
 */
const MOST_ASKS = 30;

/** Pages on this computer are checked by nobody. */
export function usePageVerify(filePath: string): {
  verify: PageVerification | null;
  verifyUpdatedPath: string | null;
  dismissReload(): void;
} {
  // `of` names the page the answer belongs to, so that the last page's result is not shown for a
  // new one before its own reply.
  const [answer, setAnswer] = useState<{ of: string; verify: PageVerification } | null>(null);
  const [verifyUpdatedPath, setUpdatedPath] = useState<string | null>(null);
  useEffect(() => {
    if (inLocalWorkspaceView()) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = new AbortController();
    const look = async (asks: number) => {
      const given = { query: { filePath }, silent: true, noRetry: true, signal: stop.signal };
      const said = await ask('GET /verify', {}, given).catch(() => null);
      // A failed request or a reply without a status ends the asking; the last answer stays.
      if (stop.signal.aborted || !said?.status) return;
      const { status, jobId = '', classes = [], updated } = said;
      setAnswer({ of: filePath, verify: { status, jobId, classes } });
      // Not cleared when another page is opened; it carries its path so that the reader can
      // compare.
      if (updated) setUpdatedPath(filePath);
      if (status === 'verifying' && asks < MOST_ASKS)
        timer = setTimeout(() => void look(asks + 1), ASK_AGAIN_MS);
    };
    void look(1);
    // Both are needed: the abort discards a reply under way, the timer may hold the next ask.
    return () => {
      stop.abort();
      clearTimeout(timer);
    };
  }, [filePath]);
  return {
    verify: answer?.of === filePath ? answer.verify : null,
    verifyUpdatedPath,
    dismissReload: () => setUpdatedPath(null),
  };
}
