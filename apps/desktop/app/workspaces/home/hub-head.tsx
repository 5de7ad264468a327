// The hub's first sight: whose workspace it is, a greeting, where something new begins, and on the stage the page to go on
// with.
import { Globe, Settings, UserPlus } from 'lucide-react';
import { type CSSProperties, Fragment, type ReactNode, type RefObject, useState } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { enter, Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { WorkspaceAvatar } from '../../core/workspace/workspace-avatar.tsx';
import { workspaceAvatarColor } from '../../core/workspace/workspace-colour.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { PageSheet } from '../../drive/browser/rows/card-pieces.tsx';
import { Picture } from '../../drive/browser/rows/row-pieces.tsx';
import { LocalWsTile } from '../../drive/tree/workspace-switcher.tsx';
import { CreateEntry } from './create-entry.tsx';
import { friendlyPageName, type HubFile } from './hub-files.ts';
import type { HubHost } from './hub-host.ts';
import { headlinePieces } from './stage-motion.ts';

export interface HubHeadProps {
  workspace: WorkspaceSummary;
  host: HubHost;
  /** The page to go on with. */
  page?: HubFile;
  isLoading: boolean;
  /** The workspace's own page is on the web. */
  homeLive: boolean;
  stage: RefObject<HTMLButtonElement | null>;
  /** Stands beside the actions. */
  offer?: ReactNode;
}

export function HubHead({ workspace, host, page, isLoading, homeLive, stage, offer }: HubHeadProps): ReactNode {
  const { t } = useTranslation();
  const name = useShownWorkspaceName(workspace.name);
  const { slug, kind, avatarUrl, memberCount = 1 } = workspace;
  const isLocal = kind === 'LOCAL';
  return (
    <header className="hub-head">
      <div className="hub-bar">
        {isLocal ? (
          <LocalWsTile size={28} radius={8} />
        ) : (
          <WorkspaceAvatar
            name={workspace.name}
            avatarUrl={avatarUrl}
            background={workspaceAvatarColor(workspace)}
            size={28}
            radius={8}
          />
        )}
        <p>
          <b dir="auto">{name}</b>
          {memberCount > 1 && <small>{t('workspaceHub.people', { count: memberCount })}</small>}
        </p>
        {offer}
        {homeLive && (
          <Button onClick={() => host.viewLive(slug)}>
            <Globe size={16} aria-hidden="true" />
            {t('workspaceHub.openSite')}
          </Button>
        )}
        {host.invite && (
          <Button look="outline" testId="hub-invite" onClick={host.invite}>
            <UserPlus size={16} aria-hidden="true" />
            {t('workspaceHub.invite')}
          </Button>
        )}
        {host.openSettings && (
          <IconButton label={t('workspaceHub.settings')} testId="hub-settings" onClick={host.openSettings}>
            <Settings size={17} aria-hidden="true" />
          </IconButton>
        )}
      </div>
      <div className="hub-hero">
        <div>
          <Headline isLocal={isLocal} />
          <CreateEntry {...host} />
        </div>
        {isLoading ? (
          <Skeleton h={232} r={16} />
        ) : (
          <Stage page={page} host={host} workspace={workspace} stage={stage} />
        )}
      </div>
    </header>
  );
}

/** By the first name. Guests have none yet, and this computer knows people by what they log in with. */
function Headline({ isLocal }: { isLocal: boolean }): ReactNode {
  const { t } = useTranslation();
  const name = useStore(session, ({ user }) =>
    isLocal || user?.isGuest ? '' : (user?.displayName?.trim().split(/\s+/)[0] ?? ''),
  );
  const [time] = useState(() => partOfDay(new Date().getHours()));
  const text = t(name ? `workspaceHub.hello.${time}` : `workspaceHub.greeting.${time}`, { name });
  return (
    <h1 className="hub-headline" data-words="">
      {headlinePieces(text).map((piece, at) => (
        <Fragment key={at}>
          {at > 0 && ' '}
          <span style={{ '--i': at } as CSSProperties}>{piece}</span>
        </Fragment>
      ))}
    </h1>
  );
}

function partOfDay(hour: number): 'morning' | 'afternoon' | 'evening' {
  if (hour >= 5 && hour < 12) return 'morning';
  return hour >= 12 && hour < 18 ? 'afternoon' : 'evening';
}

type StageProps = Pick<HubHeadProps, 'workspace' | 'host' | 'page' | 'stage'>;

/** A sheet of paper that leans a little towards the pointer. In an empty workspace, the first page begins here. */
function Stage({ page, host, workspace, stage }: StageProps): ReactNode {
  const { t } = useTranslation();
  const begin = host.make?.page ?? host.create;
  if (!page && !begin) return null;
  const name = page ? friendlyPageName(page.node, t, page.folderName) : t('workspaceHub.stage.firstPage');
  return (
    <button
      ref={stage}
      type="button"
      {...enter(1, 'hub-stage')}
      data-testid="hub-stage"
      title={name}
      onClick={() => (page ? host.openPage(page.node.path) : begin?.())}
    >
      <span className="hub-stage-ground" aria-hidden="true" />
      <span className="hub-stage-sheet">
        <span className="dr-card-picture">
          <PageSheet />
          {page?.node.thumbnailUrl && <Picture address={page.node.thumbnailUrl} />}
          <span className="hub-stage-light" aria-hidden="true" />
        </span>
        <span className="hub-stage-text">
          <small>{t(page ? 'workspaceHub.stage.goOn' : 'workspaceHub.stage.begin')}</small>
          <b dir="auto">{name}</b>
        </span>
      </span>
      <span className="hub-stage-mark">
        {workspace.kind === 'LOCAL' ? (
          <LocalWsTile size={44} radius={13} />
        ) : (
          <WorkspaceAvatar
            name={workspace.name}
            background={workspaceAvatarColor(workspace)}
            size={44}
            radius={13}
          />
        )}
      </span>
    </button>
  );
}
