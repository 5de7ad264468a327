// The portal of ambassadors: they apply, and see what has become of it and of what they have done.
import type { ReactNode } from 'react';
import type { AmbassadorMe } from '#shared/service/partners/ambassadors.ts';
import { useAskBeforeLeaving } from '../../core/form/ask-before-leaving.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useApplicationDraft } from '../form/application-draft.ts';
import { PortalFrame, useOwnRecord } from '../kit/portal-frame.tsx';
import { PortalNote } from '../kit/portal-note.tsx';
import { AmbassadorView } from './ambassador-view.tsx';
import { ApplicationForm } from './application-form.tsx';
import type { ApplicationDraft } from './application-request.ts';
import { SentApplication } from './sent-application.tsx';
import './ambassador.css';

export function AmbassadorDashboard(): ReactNode {
  const { t } = useTranslation();
  const me = useOwnRecord('GET /ambassador/me');
  const { typed, onTyped, forget } = useApplicationDraft<ApplicationDraft>('ambassador', me.answer);
  const onSent = async (): Promise<void> => {
    await me.again();
    forget();
  };
  const isApplying = me.answer !== undefined && mayApply(me.answer);
  useAskBeforeLeaving(isApplying && Object.keys(typed).length > 0);
  return (
    <PortalFrame title={t('ambassador.title')} me={me} shown={me.answer && `${me.answer.application?.status}`}>
      {(record) => {
        if (!mayApply(record)) return <Standing {...record} />;
        const { application, terms } = record;
        return (
          <>
            {application ? (
              <PortalNote tone="warn" title={t('ambassador.sentBack')}>
                {application.reason}
              </PortalNote>
            ) : (
              <p className="am-lede">{t('ambassador.lede')}</p>
            )}
            <section>
              <h2>{t('ambassador.form.title')}</h2>
              <ApplicationForm
                existing={application}
                terms={terms}
                typed={typed}
                onTyped={onTyped}
                onSent={onSent}
              />
            </section>
          </>
        );
      }}
    </PortalFrame>
  );
}

function mayApply({ application, ambassador }: AmbassadorMe): boolean {
  return !ambassador && (!application || application.status === 'CHANGES_REQUESTED');
}

function Standing({ application, ambassador, activities }: AmbassadorMe): ReactNode {
  const { t } = useTranslation();
  if (ambassador) return <AmbassadorView ambassador={ambassador} activities={activities} />;
  if (application?.status === 'PENDING') return <SentApplication application={application} />;
  const said = application?.status === 'DECLINED' ? 'ambassador.declined' : 'ambassador.revoked';
  return <PortalNote title={t(said)}>{application?.reason}</PortalNote>;
}
