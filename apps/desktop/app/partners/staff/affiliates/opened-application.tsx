// One application with its papers.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { apiErr } from '../../../core/service/api-err.ts';
import { ask } from '../../../core/service/ask.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { countryName } from '../../kit/countries.ts';
import { fmtDate } from '../../kit/fmt-date.ts';
import { ApplicationPane } from '../decision/application-pane.tsx';
import { staffRequest } from '../list/staff-requests.ts';
import { DetailField } from '../section/detail-field.tsx';
import { AppStatusBadge } from './badges.tsx';
import { kindWords } from './kind-words.ts';
import { openLicense } from './open-license.ts';

/**
 * Reads one affiliate application by its id and lays its details into an ApplicationPane, which
 * also gets the function that posts a decision. onChanged and onClose pass through to the pane
 * untouched. Of the license only its name and whether there is one are taken from the record; the
 * file itself is fetched when staff press the button.
 */
export interface OpenedApplicationProps {
  /** Its id. */
  application: string;
  onChanged(): unknown;
  onClose(): void;
}

export function OpenedApplication({ application, ...pane }: OpenedApplicationProps): ReactNode {
  // Kept without its method, as two requests are built on it: GET reads the record, and POST with
  // '/:action' added decides about it. The names after the colons must match the keys that are
  // passed to ask.
  const route = '/sys-admin/affiliates/applications/:application';
  // The signal goes on into ask, so that a read which is no longer wanted can be aborted.
  const record = useAnswer(
    'staff: affiliate application',
    application,
    (signal) => ask(`GET ${route}`, { application }, { ...staffRequest, signal }),
    apiErr,
  );
  return (
    <ApplicationPane
      {...pane}
      record={record}
      badge={(status) => <AppStatusBadge status={status} />}
      decide={(action, body) =>
        ask(`POST ${route}/:action`, { application, action }, { ...staffRequest, body })
      }
    >
      {(opened) => (
        <dl className="pst-details">
          <DetailField wide label="What was said" value={opened.reason} />
          <DetailField label="Applies as" value={kindWords(opened)} />
          <DetailField
            label="Responsible person"
            value={[opened.responsiblePerson, opened.responsiblePersonTitle].filter(Boolean).join(', ')}
          />
          <DetailField label="Email" value={opened.contactEmail} />
          <DetailField label="Phone" value={opened.contactPhone} />
          <DetailField label="Country" value={countryName(opened.country)} />
          <DetailField label="Address" value={opened.address} />
          <DetailField label="Tax id" value={opened.taxIdEnd && `…${opened.taxIdEnd}`} mono />
          <DetailField label="Signed" value={`${opened.signatureName}, ${fmtDate(opened.createdAt)}`} />
          <DetailField
            label="Business license"
            value={opened.hasLicense && <License application={application} name={opened.businessLicenseName} />}
          />
        </dl>
      )}
    </ApplicationPane>
  );
}

/**
 * A component of its own because it has state: the pane takes its children as a function, in which
 * a hook such as useState has no place.
 */
function License({ application, name }: { application: string; name?: string }): ReactNode {
  const [isOpening, setIsOpening] = useState(false);
  const open = async (): Promise<void> => {
    setIsOpening(true);
    // openLicense shows a failed request as a toast instead of throwing, so the next line runs
    // then too and the button doesn't stay busy.
    await openLicense(application);
    setIsOpening(false);
  };
  return (
    <Button look="outline" title={name} busy={isOpening} onClick={() => void open()}>
      Open license
    </Button>
  );
}
