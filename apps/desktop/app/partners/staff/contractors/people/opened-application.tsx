// One application with its papers, and what staff decide about it.
import type { ReactNode } from 'react';
import type { ApplicationAction, DecisionWords } from '#shared/service/partners/applications.ts';
import type { OpenedContractorApplication } from '#shared/service/partners/contractor-staff.ts';
import { apiErr } from '../../../../core/service/api-err.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { UrlListEditor } from '../../../form/url-list-editor.tsx';
import { countryName } from '../../../kit/countries.ts';
import { fmtDate } from '../../../kit/fmt-date.ts';
import { StatusPill } from '../../../kit/status-badge.tsx';
import { ApplicationPane } from '../../decision/application-pane.tsx';
import { staffRequest } from '../../list/staff-requests.ts';
import { Facts } from '../facts.tsx';
import { SeenFile } from '../seen-file.tsx';

export interface OpenedApplicationProps {
  applicationId: string;
  /** The list shows how it stands, too. */
  onChanged(): unknown;
  onClose(): void;
}

/**
 * Supplies what is particular to contractors: how an application is read, how a decision is sent
 * and how its papers look. `onChanged` and `onClose` go through to the pane untouched in `pane`.
 */
export function OpenedApplication({ applicationId, ...pane }: OpenedApplicationProps): ReactNode {
  // Named after the `:application` parameter of both routes, so it can be passed in shorthand.
  const application = applicationId;
  // The id is handed over beside the reader, so that the answer belongs to this application. The
  // signal goes on to the request, which lets an outdated reading be aborted.
  const record = useAnswer(
    'staff: application',
    application,
    (signal) =>
      ask('GET /sys-admin/contractors/applications/:application', { application }, { ...staffRequest, signal }),
    apiErr,
  );
  // Returns the bare promise: nothing is caught or announced here, so the pane gets both the
  // answer and any failure. The action becomes the last part of the path, and the words go in the
  // body.
  const decide = (action: ApplicationAction, body: DecisionWords) => {
    const route = 'POST /sys-admin/contractors/applications/:application/:action';
    return ask(route, { application, action }, { ...staffRequest, body });
  };
  return (
    <ApplicationPane
      {...pane}
      record={record}
      badge={(status) => <StatusPill status={status} />}
      decide={decide}
    >
      {(opened) => <Papers application={opened} />}
    </ApplicationPane>
  );
}

/**
 * The section for the ID is left out when there is no document, while the profiles and the payment
 * details keep their headings even when empty. The profiles use the form's list editor, disabled
 * and with a change handler that does nothing, purely to display them.
 */
function Papers({ application }: { application: OpenedContractorApplication }): ReactNode {
  // `taxIdEnd` is shown behind an ellipsis, so "1234" reads "…1234". When it is missing the value
  // stays empty, instead of leaving a lone ellipsis.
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
