// Somebody asks for access to a page: its owner sees who and why, and shares or says no.

import { type ReactNode, useId, useRef, useState } from 'react';
import {
  ACCESS_SCOPES,
  type AccessRequestView,
  type AccessRole,
  type AccessScope,
} from '#shared/service/access-requests.ts';
import { workspaceDestHref } from '../../../core/address/workspace-address.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { OverlayProps } from '../../../core/overlays/known-screens.ts';
import { errText, statusOf } from '../../../core/service/network-error.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { refreshWorkspaces } from '../../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import { approveAccessRequest, denyAccessRequest, getAccessRequest } from '../../access-requests.ts';
import { RoleChoice } from '../../role-choice.tsx';
import { tokenInPath } from '../gate-token.ts';
import { useIsInFront } from '../in-front.ts';
import { DecisionFrame, Face, signedInFor, viewOf } from './decision-frame.tsx';

type Decision = 'share' | 'deny';

const log = createLogger('AccessRequestScreen');

/** Without props it is the page of the request that the address names. */
export function AccessRequestScreen({ about, onClose }: Partial<OverlayProps<{ id: string }>>): ReactNode {
  const { t } = useTranslation();
  const id = about?.id ?? tokenInPath(location.pathname);
  const loaded = useAnswer(
    'access-request',
    id,
    async () => (id ? signedInFor(getAccessRequest(id), !onClose) : null),
    t('accessReview.error'),
  );
  const [decided, setDecided] = useState<AccessRequestView | 'missing' | null>(null);
  const view = decided ?? viewOf(loaded);

  return (
    <DecisionFrame title={t('accessReview.title')} onClose={onClose} testId="access-request">
      {typeof view === 'object' && <Asker view={view} />}
      {typeof view === 'object' && view.status === 'PENDING' ? (
        <Choices view={view} isPage={!onClose} onDecided={setDecided} />
      ) : (
        <>
          <p role="status">
            {typeof view === 'object'
              ? t(
                  view.status === 'DENIED' ? 'accessReview.denied' : `accessReview.shared.${view.role}`,
                  view.requester,
                )
              : t(`accessReview.${view}`)}
          </p>
          {view !== 'loading' && <WayOn view={view} onClose={onClose} />}
        </>
      )}
    </DecisionFrame>
  );
}

/** Back to work: the dialog closes, the page leads into the workspace. */
function WayOn({ view, onClose }: { view: AccessRequestView | string; onClose?(): void }): ReactNode {
  const { t } = useTranslation();
  const workspace = typeof view === 'object' ? view.workspace : null;
  const slug = workspace?.slug;
  return (
    <div className="ar-actions">
      {onClose ? (
        <Button look="primary" onClick={onClose} autoFocus>
          {t('common.ok')}
        </Button>
      ) : (
        <a
          className="ds-button"
          data-look="primary"
          href={workspace && slug ? workspaceDestHref({ slug, name: workspace.name }) : '/app'}
        >
          {t('accessReview.toPages')}
        </a>
      )}
    </div>
  );
}

function Asker({ view: { requester, page, message } }: { view: AccessRequestView }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="ar-asker">
      <Face name={requester.name} />
      <div>
        <p>{t('accessReview.asks', { name: requester.name, page: page.name })}</p>
        {requester.email && <small>{requester.email}</small>}
        {message && <blockquote dir="auto">{message}</blockquote>}
      </div>
    </div>
  );
}

interface ChoicesProps {
  view: AccessRequestView;
  /** An address has led here, and nothing that the person has pressed in the app. */
  isPage: boolean;
  onDecided(view: AccessRequestView | 'missing'): void;
}

function Choices({ view, isPage, onDecided }: ChoicesProps): ReactNode {
  const { t } = useTranslation();
  const isInFront = useIsInFront();
  const scopes = scopesOf(view);
  const [role, setRole] = useState<AccessRole>(view.role);
  const [scope, setScope] = useState(() => scopes.find(({ canShare }) => canShare)!.scope);
  const [busy, setBusy] = useState<Decision | null>(null);
  const [error, setError] = useState<string | null>(null);
  const isDeciding = useRef(false);
  const group = useId();

  async function decide(kind: Decision): Promise<void> {
    if (isDeciding.current) return;
    isDeciding.current = true;
    setBusy(kind);
    setError(null);
    try {
      onDecided(
        await (kind === 'share' ? approveAccessRequest(view.id, role, scope) : denyAccessRequest(view.id)),
      );
      log.info('decided', { kind, role, scope });
      // Its settings list whoever belongs to it.
      if (kind === 'share' && scope === 'workspace') refreshWorkspaces();
    } catch (failure) {
      const status = statusOf(failure) ?? 0;
      log.warn('decide failed', { kind, status });
      if (status === 404) onDecided('missing');
      else if (status === 400) setError(t('accessReview.projectNotYours'));
      // What speaks against it, such as a blocked address, the service says.
      else setError(status === 409 ? errText(failure, t('accessReview.error')) : t('accessReview.error'));
    } finally {
      isDeciding.current = false;
      setBusy(null);
    }
  }

  return (
    <>
      <RoleChoice label={t('accessReview.roleLabel')} role={role} onChoose={setRole} />
      <fieldset className="ar-scopes">
        <legend>{t('accessReview.scopeLabel')}</legend>
        {scopes.map((one) => (
          <label key={one.scope}>
            <input
              type="radio"
              name={group}
              checked={one.scope === scope}
              disabled={!one.canShare}
              onChange={() => setScope(one.scope)}
            />
            <span>
              {t(SCOPE_TEXTS[one.scope], {
                name: one.scope === 'workspace' ? shownWorkspaceName(one.name, t) : one.name,
              })}
              <small>
                {t(one.canShare ? `${SCOPE_TEXTS[one.scope]}Hint` : 'accessReview.scopeUnavailable')}
              </small>
            </span>
          </label>
        ))}
      </fieldset>
      {error && (
        <p className="ar-error" role="alert">
          {error}
        </p>
      )}
      <div className="ar-actions">
        <Button look="outline" busy={busy === 'deny'} onClick={() => void decide('deny')}>
          {t('accessReview.deny')}
        </Button>
        <Button
          look="primary"
          busy={busy === 'share'}
          disabled={isPage && !isInFront}
          onClick={() => void decide('share')}
        >
          {t('accessReview.share')}
        </Button>
      </div>
    </>
  );
}

const SCOPE_TEXTS: Record<AccessScope, string> = {
  page: 'accessReview.scopePage',
  project: 'accessReview.scopeProject',
  workspace: 'accessReview.scopeWorkspace',
};

/** The narrowest first. A page at the top of its workspace belongs to no project. */
function scopesOf(view: AccessRequestView): { scope: AccessScope; name: string; canShare: boolean }[] {
  return ACCESS_SCOPES.flatMap((scope) => (view[scope] ? [{ scope, canShare: true, ...view[scope] }] : []));
}
