// Where a previewed page lives, for the bar above it: the folder or the workspace that holds it, then the page. Or the
// chat that it came from.
import type { ReactNode } from 'react';
import { isMainPageName } from '#shared/files/drive-path.ts';
import { AgentGlyph } from '../../core/kit/marks/agent-glyph.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { friendlyShareLabel, titleFromFileName } from '../../drive/model/page-names.ts';

export interface PreviewCrumb {
  label: string;
  kind: 'folder' | 'workspace' | 'page';
  /** The folder that it leads to; null leads to the workspace's top, and without one it leads nowhere. */
  folder?: string | null;
}

export function previewCrumbs(path: string, leafLabel: string, workspaceName: string): PreviewCrumb[] {
  const segments = path.split('/').filter(Boolean);
  const isMainPage = isMainPageName((segments.at(-1) ?? '').trim());
  const at = segments.length - (isMainPage ? 3 : 2);
  const name = workspaceName.trim();
  const place: PreviewCrumb | null =
    at > 0
      ? { label: titleFromFileName(segments[at]!), kind: 'folder', folder: segments.slice(0, at + 1).join('/') }
      : name
        ? { label: name, kind: 'workspace', folder: null }
        : null;
  const page: PreviewCrumb =
    isMainPage && segments.length >= 3
      ? { label: leafLabel, kind: 'folder', folder: segments.slice(0, -1).join('/') }
      : { label: leafLabel, kind: 'page' };
  return place && place.label !== page.label ? [place, page] : [page];
}

/** Where the bar's folder button leads. */
export function folderCrumb(
  filePath: string | null,
  workspace: { name: string; slug: string },
  t: Translate,
): PreviewCrumb | null {
  if (!filePath) return null;
  const leaf = friendlyShareLabel({ path: filePath, resourceKind: 'file', workspace }, t);
  const crumbs = previewCrumbs(filePath, leaf, shownWorkspaceName(workspace.name, t));
  return crumbs.findLast(({ folder }) => folder !== undefined) ?? null;
}

export function ChatCrumb({ onClick }: { onClick(): void }): ReactNode {
  const { t } = useTranslation();
  const label = t('app.preview.backToChatLabel');
  return (
    <button type="button" className="pv-crumb" aria-label={label} onClick={onClick}>
      <AgentGlyph size={17} />
      <span>{label}</span>
    </button>
  );
}
