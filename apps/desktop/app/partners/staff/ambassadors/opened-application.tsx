// One application: what somebody has in mind, and where people know them.
import type { ReactNode } from 'react';
import type { AudienceSizeBand } from '#shared/service/partners/ambassadors.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { ask } from '../../../core/service/ask.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { SOCIALS } from '../../ambassador/socials.ts';
import { countryName } from '../../kit/countries.ts';
import { fmtDate } from '../../kit/fmt-date.ts';
import { ApplicationPane } from '../decision/application-pane.tsx';
import { staffRequest } from '../list/staff-requests.ts';
import { DetailField } from '../section/detail-field.tsx';
import { Badge } from './badge.tsx';

/**
 * Reads one ambassador application by its id and lays its details into an ApplicationPane. The
 * pane gets the record, a badge for the status and the function that posts a decision, while
 * onChanged and onClose pass through untouched. The fields for social networks follow the shared
 * SOCIALS list, so a network added there shows up here as well.
 */
export interface OpenedApplicationProps {
  /** Its id. */
  application: string;
  onChanged(): unknown;
  onClose(): void;
}

/**
 * Record demands an entry for each band, so a new band without words doesn't compile. An
 * application without a band isn't looked up here at all, as band && stops before that.
 */
const BANDS: Readonly<Record<AudienceSizeBand, string>> = {
  UNDER_1K: 'Fewer than 1,000',
  '1K_10K': '1,000 to 10,000',
  '10K_50K': '10,000 to 50,000',
  '50K_250K': '50,000 to 250,000',
  OVER_250K: 'More than 250,000',
};

export function OpenedApplication({ application, ...pane }: OpenedApplicationProps): ReactNode {
  // The part that both requests share: GET reads from it, and POST adds '/:action' to decide.
  // :application is filled from the id in both.
  const route = '/sys-admin/ambassadors/applications/:application';
  const record = useAnswer(
    'staff: ambassador application',
    application,
    (signal) => ask(`GET ${route}`, { application }, { ...staffRequest, signal }),
    apiErr,
  );
  return (
    <ApplicationPane
      {...pane}
      record={record}
      badge={(status) => <Badge status={status} />}
      decide={(action, body) =>
        ask(`POST ${route}/:action`, { application, action }, { ...staffRequest, body })
      }
    >
      {({ reason, plan, country, audienceSizeBand: band, socialHandles, otherLinks, ...signed }) => (
        <dl className="pst-details">
          <DetailField wide label="What was said" value={reason} />
          <DetailField wide label="Plan" value={plan} />
          <DetailField label="Country" value={countryName(country)} />
          <DetailField label="Reaches" value={band && BANDS[band]} />
          {SOCIALS.map(({ key, name }) => (
            <DetailField key={key} label={name} value={socialHandles[key]} />
          ))}
          <DetailField label="Other links" value={otherLinks} />
          <DetailField label="Signed" value={`${signed.signatureName}, ${fmtDate(signed.createdAt)}`} />
        </dl>
      )}
    </ApplicationPane>
  );
}
