// The portal of affiliates and distributors: they apply, and once they are accepted they see what they have brought and earned.
import type { ReactNode } from 'react';
import type { AffiliateApplication, AffiliateMe, ProgramKind } from '#shared/service/partners/affiliates.ts';
import { useAddress } from '../../core/address/use-address.ts';
import { useAskBeforeLeaving } from '../../core/form/ask-before-leaving.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useApplicationDraft } from '../form/application-draft.ts';
import { PortalFrame, useOwnRecord } from '../kit/portal-frame.tsx';
import { PortalNote } from '../kit/portal-note.tsx';
import { ApplicationForm } from './application-form.tsx';
import type { ApplicationDraft } from './application-request.ts';
import { PartnerView } from './partner-view.tsx';
import { SentApplication } from './sent-application.tsx';
import './affiliate.css';

/**
 * Loads the visitor's own affiliate record and shows one of two views for it: the application form
 * while they may still apply, or how they stand otherwise. One check, mayApply, decides both which
 * view is drawn and whether leaving the page may raise a question. What was typed is held here and
 * not in the form: it goes down as typed and comes back through onTyped. Once the form has sent
 * its request it calls onSent, which asks for the record again, and the new record swaps the
 * views.
 */
export function AffiliateDashboard(): ReactNode {
  const { t } = useTranslation();
  const me = useOwnRecord('GET /affiliate/me');
  const asked = programOf(useAddress().query);
  // Whoever has applied stays in their programme, whatever the address says.
  const programKind = me.answer?.application?.programKind ?? asked;
  const title = t(programKind === 'DISTRIBUTOR' ? 'affiliate.titleDistributor' : 'affiliate.title');
  const { typed, onTyped, forget } = useApplicationDraft<ApplicationDraft>('affiliate', me.answer);
  const onSent = async (): Promise<void> => {
    // The order matters: until the new record is there the form still stands, and forgetting first
    // would take away what it shows. If this step throws, the typed draft is kept.
    await me.again();
    forget();
  };
  // While no record has come yet, it isn't known whether they may apply, so this is false and
  // leaving stays free.
  const isApplying = me.answer !== undefined && mayApply(me.answer);
  // Keys are counted, not values: an empty draft has 0 keys and asks nothing, while { taxId: '' }
  // has 1 and asks.
  useAskBeforeLeaving(isApplying && Object.keys(typed).length > 0);
  // The shown text differs between no answer (undefined itself) and an answer without an
  // application (the string "undefined").
  return (
    <PortalFrame title={title} me={me} shown={me.answer && `${me.answer.application?.status}`}>
      {(record) =>
        mayApply(record) ? (
          <Applying application={record.application} programKind={programKind}>
            <ApplicationForm
              programKind={programKind}
              existing={record.application}
              typed={typed}
              onTyped={onTyped}
              onSent={onSent}
            />
          </Applying>
        ) : (
          <Standing {...record} onChanged={me.again} />
        )
      }
    </PortalFrame>
  );
}

/** Distributors are sent to "/affiliate?program=distributor". */
export function programOf(query: string): ProgramKind {
  // The match is exact and case-sensitive; a missing parameter gives null and so falls to
  // AFFILIATE.
  return new URLSearchParams(query).get('program') === 'distributor' ? 'DISTRIBUTOR' : 'AFFILIATE';
}

function mayApply({ application, partner }: AffiliateMe): boolean {
  // A partner can't apply, even if their last application says CHANGES_REQUESTED. PENDING and
  // DECLINED close the form too.
  return !partner && (!application || application.status === 'CHANGES_REQUESTED');
}

interface ApplyingProps {
  application: AffiliateApplication | null;
  programKind: ProgramKind;
  children: ReactNode;
}

/**
 * The link to the other programme is offered only before there is an application. Afterwards the
 * stored programme wins over the address, so following the link would change nothing.
 */
function Applying({ application, programKind, children }: ApplyingProps): ReactNode {
  const { t } = useTranslation();
  const isDistributor = programKind === 'DISTRIBUTOR';
  return (
    <>
      {application ? (
        <PortalNote tone="warn" title={t('affiliate.sentBack')}>
          {application.reason}
        </PortalNote>
      ) : (
        <>
          <p className="af-lede">{t(isDistributor ? 'affiliate.ledeDistributor' : 'affiliate.lede')}</p>
          <p className="af-note">
            <a href={isDistributor ? '/affiliate' : '/affiliate?program=distributor'}>
              {t(isDistributor ? 'affiliate.title' : 'affiliate.titleDistributor')}
            </a>
          </p>
        </>
      )}
      <section>
        <h2>{t('affiliate.form.title')}</h2>
        {children}
      </section>
    </>
  );
}

function Standing({ application, partner, figures, onChanged }: AffiliateMe & { onChanged(): Promise<void> }) {
  const { t } = useTranslation();
  // Partners are looked at first because their application is still in the record, with a status
  // of its own.
  if (partner && figures) return <PartnerView partner={partner} figures={figures} onChanged={onChanged} />;
  if (application?.status === 'PENDING') return <SentApplication application={application} />;
  return (
    <PortalNote title={t(application?.status === 'DECLINED' ? 'affiliate.declined' : 'affiliate.revoked')}>
      {application?.reason}
    </PortalNote>
  );
}
