// Makes a site of the public feed the person's own: a copy of it lands in one of their workspaces and opens to be changed.
import { createLogger } from '../../core/log/logger.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';

/** What the application does for it. */
export interface CloneHost {
  note(entry: { type: 'system' | 'result'; content: string; context?: Record<string, unknown> }): void;
  /** The stream on which the person sees it happen. */
  openStream(title: string | null): void;
  /** The copy waits for the person to say where it goes; `choose` asks again. Null: it is on its way. */
  showWaiting(choose: (() => void) | null): void;
  showTarget(workspace: WorkspaceSummary): void;
  asksWorkspace(): boolean;
  /** Null when the person has said nothing. */
  pickWorkspace(): Promise<WorkspaceSummary | null>;
  openCopy(copy: ClonedSite): Promise<void>;
  fail(): void;
}

export interface ClonedSite {
  workspaceSlug: string;
  folderPath: string;
}

interface CloneAnswer {
  workspaceSlug: string;
  folderSlug: string;
  editorPath: string;
}

const TITLE_WITHIN_MS = 2500;
const LONGEST_TITLE = 120;
const log = createLogger('clone-site');

export async function startCustomising(site: string, host: CloneHost): Promise<void> {
  host.openStream(await titleOf(site));
  await chooseAndClone(site, host);
}

async function chooseAndClone(site: string, host: CloneHost): Promise<void> {
  if (!host.asksWorkspace()) return runCloneAndEdit(site, null, host);
  const workspace = await host.pickWorkspace();
  if (!workspace) return host.showWaiting(() => void chooseAndClone(site, host));
  host.showWaiting(null);
  host.showTarget(workspace);
  await runCloneAndEdit(site, workspace, host);
}

/** Without a target, the service puts the copy where the person's new things go. */
export async function runCloneAndEdit(
  site: string,
  target: WorkspaceSummary | null,
  host: CloneHost,
): Promise<void> {
  host.note({ type: 'system', content: t('aiLog.cloningProject') });
  try {
    const response = await fetch(`/api/v1/feed/${encodeURIComponent(site)}/clone`, {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify(target ? { targetWorkspaceId: target.id } : {}),
    });
    if (!response.ok) throw new Error(`clone ${response.status}`);
    const { workspaceSlug, folderSlug, editorPath } = (await response.json()) as CloneAnswer;
    const name = folderSlug || t('aiLog.projectFallback');
    host.note({ type: 'result', content: t('aiLog.clonedOpening', { name }), context: { editorPath } });
    await host.openCopy({ workspaceSlug, folderPath: `${workspaceSlug}/${folderSlug}` });
  } catch (error) {
    const message = (error as Error).message || t('aiLog.cloneFailed');
    host.note({ type: 'system', content: t('aiLog.failed', { message }) });
    log.warn('clone-site failed', message.slice(0, 80));
    host.fail();
  }
}

/** Null when it can't be had soon: it is only for show. */
async function titleOf(site: string): Promise<string | null> {
  try {
    const response = await fetch(`/api/v1/feed/${encodeURIComponent(site)}`, {
      credentials: 'include',
      signal: AbortSignal.timeout(TITLE_WITHIN_MS),
    });
    const { title }: { title?: unknown } = response.ok ? await response.json() : {};
    return (typeof title === 'string' && title.trim().slice(0, LONGEST_TITLE)) || null;
  } catch (error) {
    log.warn('[clone-site] could not read the site title', (error as Error).name);
    return null;
  }
}
