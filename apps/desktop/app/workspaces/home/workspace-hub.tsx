// The home screen of a workspace: the page to go on with, something new, what has changed last, what people have answered,
// how its sites do, and who belongs to it. On this computer it shows pages and answers, and asks for nothing else.
import { type CSSProperties, type ReactNode, useMemo } from 'react';
import { isHtmlName, isMainPageName } from '#shared/files/drive-path.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { AppOfferLine } from '../../accounts/phone/app-offer-line.tsx';
import { Button } from '../../core/kit/controls/button.tsx';
import { useReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { EmptyPlace } from '../../drive/browser/empty-place.tsx';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';
import { workspaceRights } from '../rights.ts';
import { HubSubmissions } from '../submissions/hub-submissions.tsx';
import { WorkspaceAnalyticsSection } from '../visits/workspace-analytics-section.tsx';
import { collectHubFiles, recentPages } from './hub-files.ts';
import { HubHead } from './hub-head.tsx';
import type { HubHost } from './hub-host.ts';
import { PageReel } from './page-reel.tsx';
import { useScrollReveal } from './scroll-reveal.ts';
import { EASE_LAND } from './stage-motion.ts';
import { TeamSection } from './team-section.tsx';
import { useHubMotion } from './use-hub-motion.ts';
import './hub.css';

export interface WorkspaceHubProps {
  workspace: WorkspaceSummary;
  folders: readonly FolderEntry[];
  rootFiles: readonly TreeNode[];
  isLoading: boolean;
  /** The files could not be read; asks for another try. */
  onRetry?(): void;
  /** What the person opened on this device, the last one first. */
  opened: readonly string[];
  /** Whether the last one of these is there isn't known yet. */
  isLookingForLast?: boolean;
  host: HubHost;
}

export function WorkspaceHub(props: WorkspaceHubProps): ReactNode {
  const { workspace, folders, rootFiles, opened, host } = props;
  const { t } = useTranslation();
  const isStill = useReducedMotion();
  const scroller = useScrollReveal(isStill);
  const { stage, reel } = useHubMotion(scroller, isStill);
  const files = useMemo(() => collectHubFiles(folders, rootFiles), [folders, rootFiles]);
  const byPath = useMemo(() => new Map(files.map((file) => [file.node.path, file])), [files]);
  const recent = useMemo(() => recentPages(files), [files]);
  const rights = workspaceRights(workspace);
  const isHosted = workspace.kind !== 'LOCAL';
  const isLoading = props.isLoading && files.length === 0;
  const last = opened.find((path) => isHtmlName(path) && byPath.has(path));
  const homeLive = rootFiles.some(
    ({ name, publishStatus }) => isMainPageName(name) && publishStatus?.startsWith('PUBLISHED'),
  );

  return (
    <div
      className="hub"
      ref={scroller}
      data-testid="workspace-hub"
      style={{ '--ease-land': EASE_LAND } as CSSProperties}
    >
      <div className="hub-page">
        <HubHead
          workspace={workspace}
          host={host}
          page={byPath.get(last ?? '') ?? recent[0]}
          isLoading={isLoading || props.isLookingForLast === true}
          homeLive={homeLive}
          stage={stage}
          offer={isHosted && <AppOfferLine />}
        />
        {props.onRetry ? (
          <EmptyPlace about="unread">
            <Button look="outline" onClick={props.onRetry}>
              {t('common.retry')}
            </Button>
          </EmptyPlace>
        ) : (
          <PageReel
            pages={recent}
            isLoading={isLoading}
            isShared={(workspace.memberCount ?? 1) > 1}
            host={host}
            reel={reel}
          />
        )}
        {rights.seeSubmissions && files.length > 0 && (
          <HubSubmissions
            workspaceId={workspace.id}
            index={byPath}
            isHosted={isHosted}
            onOpen={({ pageId: id, filePath: path }) =>
              host.openAnswers && id ? host.openAnswers({ id, path }) : host.openPage(path)
            }
          />
        )}
        {isHosted && rights.seeAnalytics && (
          <WorkspaceAnalyticsSection workspace={workspace} folders={folders} homeLive={homeLive} host={host} />
        )}
        {isHosted && rights.seeMembers && (
          <TeamSection workspaceId={workspace.id} onSeeAll={host.openMembers} />
        )}
      </div>
    </div>
  );
}
