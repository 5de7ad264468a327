// One application with its papers, and what staff decide about it.
import { type ReactNode, useState } from 'react';
import type { ApplicationAction } from '#shared/service/partners/applications.ts';
import type { OpenedContractorApplication } from '#shared/service/partners/contractor-staff.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { UrlListEditor } from '../../../form/url-list-editor.tsx';
import { countryName } from '../../../kit/countries.ts';
import { fmtDate } from '../../../kit/fmt-date.ts';
import { apiErr } from '../../../kit/requests.ts';
import { StatusPill } from '../../../kit/status-badge.tsx';
import { OpenPane } from '../../list/open-pane.tsx';
import { staffRequest } from '../../list/staff-requests.ts';
import { Facts } from '../facts.tsx';
import { SeenFile } from '../seen-file.tsx';
import { ReasonBox, type ReasonedAction } from './reason-box.tsx';

export interface OpenedApplicationProps {
  applicationId: string;
  /** The list shows how it stands, too. */
  onChanged(): unknown;
  onClose(): void;
}

export function OpenedApplication(props: OpenedApplicationProps): ReactNode {
  const { applicationId: application, onChanged, onClose } = props;
  const record = useAnswer(
    'staff: application',
    application,
    (signal) =>
      ask('GET /sys-admin/contractors/applications/:application', { application }, { ...staffRequest, signal }),
    apiErr,
  );
  const act = useAction(
    'staff: decide about an application',
    async (action: ApplicationAction, reason: string) => {
      const options = { ...staffRequest, body: { reason } };
      const route = 'POST /sys-admin/contractors/applications/:application/:action';
      await ask(route, { application, action }, options);
      showToast('Done.', { kind: 'success' });
      void record.again();
      void onChanged();
    },
    apiErr,
    { inNotice: true },
  );
  return (
    <OpenPane name="Application" record={record} onClose={onClose}>
      {(opened) => (
        <>
          <header className="ctr-head">
            <h2 dir="auto">{opened.name}</h2>
            <StatusPill status={opened.status} />
          </header>
          {isUndecided(opened) && <Decision isBusy={act.isBusy} onDecide={act.run} />}
          <Papers application={opened} />
        </>
      )}
    </OpenPane>
  );
}

function isUndecided({ status }: OpenedContractorApplication): boolean {
  return status === 'PENDING' || status === 'CHANGES_REQUESTED';
}

interface DecisionProps {
  isBusy: boolean;
  /** Answers whether it was taken. */
  onDecide(action: ApplicationAction, reason: string): Promise<boolean>;
}

function Decision({ isBusy, onDecide }: DecisionProps): ReactNode {
  const [box, setBox] = useState<{ action: ReasonedAction; reason: string } | null>(null);
  const send = async (): Promise<void> => {
    const reason = box!.reason.trim();
    if (box!.action === 'request-changes' && !reason)
      showToast('Say what needs to change — that message is all they get', { kind: 'error' });
    // A refused reason stays to be sent again.
    else if (await onDecide(box!.action, reason)) setBox(null);
  };
  const openBox = (action: ReasonedAction): void => {
    if (box?.action !== action) setBox({ action, reason: '' });
  };
  return (
    <div className="ctr-decision">
      <div className="ctr-buttons">
        <Button look="primary" busy={isBusy && !box} onClick={() => void onDecide('approve', '')}>
          Approve
        </Button>
        <Button look="outline" disabled={isBusy} onClick={() => openBox('request-changes')}>
          Request changes
        </Button>
        <Button look="outline" disabled={isBusy} onClick={() => openBox('decline')}>
          Decline
        </Button>
      </div>
      {box && (
        <ReasonBox
          key={box.action}
          {...box}
          isBusy={isBusy}
          onReason={(reason) => setBox({ ...box, reason })}
          onSend={() => void send()}
          onClose={() => setBox(null)}
        />
      )}
    </div>
  );
}

function Papers({ application }: { application: OpenedContractorApplication }): ReactNode {
  const { portfolioUrls, payoutInfo, idDocument, payoutQr, taxIdEnd } = application;
  return (
    <>
      <Facts
        facts={{
          'What was said': application.reason,
          'For the job': application.jobTitle,
          Company: application.orgName,
          Occupation: application.occupation,
          Email: application.contactEmail,
          Phone: application.contactPhone,
          Country: countryName(application.country),
          Address: application.address,
          'Tax id': taxIdEnd && `…${taxIdEnd}`,
          Signed: `${application.signatureName}, ${fmtDate(application.createdAt)}`,
        }}
      />
      {idDocument && (
        <section>
          <h3>ID or business license</h3>
          <SeenFile file={idDocument} size={240} />
        </section>
      )}
      <section>
        <h3>Profiles</h3>
        <UrlListEditor urls={portfolioUrls} placeholder="" addLabel="" disabled onChange={() => {}} />
      </section>
      <section>
        <h3>How they get paid</h3>
        <Facts
          facts={{
            Account: payoutInfo.accountName,
            Email: payoutInfo.accountEmail,
            Phone: payoutInfo.accountPhone,
            Note: payoutInfo.note,
          }}
        />
        {payoutQr && <SeenFile file={payoutQr} size={160} />}
      </section>
    </>
  );
}
