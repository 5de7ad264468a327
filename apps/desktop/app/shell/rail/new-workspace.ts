// Makes a workspace, from the sidebar's short question or from the dialog, and goes there.
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { SCROLL_TO_WORKSPACE_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { refreshWorkspaces } from '../../core/workspace/active-workspace.ts';
import { isDriveNav } from '../../drive/places/drive-switches.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { onOpenWorkspace } from '../workspaces/switch-workspace.ts';

export interface NewWorkspace {
  id: string;
  name: string;
  slug: string;
  publicId?: string | null;
}

/** By then the sidebar has the new workspace. */
export const CREATED_WAIT_MS = 350;

/** Without a slug, the service chooses one. Never fails. */
export async function createWorkspaceRequest(
  name: string,
  slug?: string,
  description?: string,
): Promise<NewWorkspace | { error: string }> {
  try {
    return await ask('POST /workspaces', {}, { body: { name, slug, description }, noRetry: true });
  } catch (failure) {
    return { error: refusalText(failure) };
  }
}

/** The sidebar's way: by a name alone. */
export async function onCreateWorkspace(name: string): Promise<{ ok: true } | { error: string }> {
  const made = await onCreate(name);
  return 'error' in made ? made : { ok: true };
}

/** The dialog's way. */
export async function onCreate(
  name: string,
  slug?: string,
  about?: string,
): Promise<{ slug: string } | { error: string }> {
  const made = await createWorkspaceRequest(name, slug, about);
  if ('error' in made) return made;
  await onOpenWorkspace(made);
  return { slug: made.slug };
}

/** The service shapes the new workspace from what the person has said about it. */
export async function onPersonalize(slug: string, about: string): Promise<void> {
  const given = { body: { about }, noRetry: true };
  await ask('POST /workspaces/:workspace/personalize', { workspace: slug }, given);
  refreshWorkspaces();
}

/** The dialog is done. Without the drive's navigation, the workspace shows its main page. */
export function onCreated(slug: string): void {
  setTimeout(() => {
    sendWindowEvent(SCROLL_TO_WORKSPACE_EVENT, { slug });
    if (!isDriveNav()) handleOpenFilePath(`${slug}/index.html`).catch(() => {});
  }, CREATED_WAIT_MS);
}

function refusalText(failure: unknown): string {
  if (!(failure instanceof ApiError) || !failure.status) return t('createWorkspace.noConnection');
  const { message } = (failure.data ?? {}) as { message?: unknown };
  return typeof message === 'string' && message
    ? message
    : t('createWorkspace.refused', { status: failure.status });
}
