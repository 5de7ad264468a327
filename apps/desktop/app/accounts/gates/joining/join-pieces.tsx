// What the pages of join links share: the workspace's face, what its admins say, and how joining ended.
import { ExternalLink } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { GateWorkspace, JoinConfirmation } from '#shared/service/gates.ts';
import { useBranding } from '../../../core/account/branding.ts';
import { workspaceDestHref } from '../../../core/address/workspace-address.ts';
import { apiResourceUrl } from '../../../core/service/api-address.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useShownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import { GateBlockedIcon, GateCheckIcon, GateClockIcon, GateInfoIcon, GateResult } from '../gate-shell.tsx';
import { hasJoinConfirmation, outsideLink, workspaceAvatarSrc } from './join-context.ts';
import type { JoinOutcome } from './join-workspace.ts';
import './join.css';

export function JoinPicture({ workspace }: { workspace: GateWorkspace }): ReactNode {
  const [isBroken, setBroken] = useState(false);
  const picture = workspaceAvatarSrc(workspace);
  return (
    <span className="join-picture" aria-hidden="true">
      {picture && !isBroken ? (
        <img src={picture} alt="" onError={() => setBroken(true)} />
      ) : (
        ([...workspace.name.trim()][0]?.toLocaleUpperCase() ?? '?')
      )}
    </span>
  );
}

/** Nothing, when the admins have said nothing. */
export function ConfirmationCard(confirmation: JoinConfirmation): ReactNode {
  const { message, linkUrl, linkLabel, imageUrl } = confirmation;
  const link = outsideLink(linkUrl);
  if (!hasJoinConfirmation(confirmation)) return null;
  return (
    <div className="join-words" data-testid="join-confirmation">
      {imageUrl && <img src={apiResourceUrl(imageUrl)} alt="" />}
      {message && <p dir="auto">{message}</p>}
      {link && (
        <a href={link.href} target="_blank" rel="noopener noreferrer">
          <span>{linkLabel || link.host}</span>
          <ExternalLink size={14} aria-hidden="true" />
          {linkLabel && <small>{link.host}</small>}
        </a>
      )}
    </div>
  );
}

export interface JoinResultProps {
  outcome: JoinOutcome;
  /** What the workspace is called, and what its admins say. */
  context: JoinConfirmation & { workspace: GateWorkspace };
}

export function JoinResult({ outcome, context }: JoinResultProps): ReactNode {
  const { t } = useTranslation();
  const { name: brand } = useBranding();
  const name = useShownWorkspaceName(context.workspace.name);
  const home = { label: t('gate.openApp', { brand }), href: '/app' };
  if (outcome.kind === 'joined') {
    const { workspace } = outcome;
    return (
      <>
        <GateResult
          icon={<GateCheckIcon />}
          title={t('join.doneTitle', { name })}
          body={t('join.doneBody')}
          primary={{ label: t('join.open', { name }), href: workspaceDestHref(workspace) }}
        />
        <ConfirmationCard {...context} />
      </>
    );
  }
  if (outcome.kind === 'asked') {
    return (
      <GateResult
        tone="amber"
        icon={<GateClockIcon />}
        title={t('join.askedTitle')}
        body={t('join.askedBody', { name })}
        secondary={home}
      />
    );
  }
  const isBlocked = outcome.status === 403;
  return (
    <GateResult
      tone={isBlocked ? 'rose' : 'neutral'}
      icon={isBlocked ? <GateBlockedIcon /> : <GateInfoIcon />}
      title={t(isBlocked ? 'join.blockedTitle' : 'join.problemTitle')}
      body={outcome.message || t(isBlocked ? 'join.blockedBody' : outcome.key)}
      secondary={home}
    />
  );
}

/** The link carries no code, or none that the service knows. */
export function JoinProblem({ text }: { text: string }): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  return (
    <GateResult
      tone="neutral"
      icon={<GateInfoIcon />}
      title={t('join.problemTitle')}
      body={text}
      secondary={{ label: t('gate.openApp', { brand: name }), href: '/app' }}
    />
  );
}
