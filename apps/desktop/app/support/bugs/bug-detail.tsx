// One report as the staff reads it, with all that came with it.
import type { ReactNode } from 'react';
import { BUG_STATUSES, type BugReport, type BugStatus, type ReportMetadata } from '#shared/service/support.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { apiUrl } from '../../core/service/api-address.ts';

/**
 * The view keeps no state. A press goes out through `onStatus`, and the buttons and the pill
 * change only when a `report` with the new status comes back in.
 */
export interface BugDetailProps {
  report: BugReport;
  isUpdating: boolean;
  onStatus(status: BugStatus): void;
}

/**
 * Description, reply address and access always have a section; the other sections appear only if
 * the report carries something for them. The current status is marked as pressed and can't be
 * chosen again, and during an update all the status buttons are locked.
 */
export function BugDetail({ report, isUpdating, onStatus }: BugDetailProps): ReactNode {
  const { publicId, status, description, replyTo, url, consoleErrors, consoleLog, screenshot } = report;
  return (
    <article className="bg-detail" data-testid="bug-detail">
      <header>
        <h2>{publicId}</h2>
        <StatusPill status={status} />
      </header>
      <div className="bg-states" role="group" aria-label="Status">
        {BUG_STATUSES.map((one) => (
          <Button
            key={one}
            look="outline"
            aria-pressed={one === status}
            disabled={isUpdating || one === status}
            onClick={() => onStatus(one)}
          >
            {one}
          </Button>
        ))}
      </div>
      <Section label="Description">
        <p dir="auto">{description || 'Nothing written'}</p>
      </Section>
      <Section label="Answer to">
        <a href={`mailto:${replyTo.split('@').map(encodeURIComponent).join('@')}`}>{replyTo}</a>
      </Section>
      {url && (
        <Section label="Page">
          <p>{url}</p>
        </Section>
      )}
      <Section label="Access">
        <p>{accessOf(report)}</p>
      </Section>
      {report.metadata && <TiravelFacts metadata={report.metadata} />}
      {screenshot && (
        <Section label="Screenshot">
          <img src={apiUrl(`/support/bugs/${encodeURIComponent(publicId)}/screenshot`)} alt="Screenshot" />
        </Section>
      )}
      {consoleErrors && consoleErrors.length > 0 && (
        <Section label="Errors of the page">
          <pre>{consoleErrors.join('\n')}</pre>
        </Section>
      )}
      {consoleLog && (
        <Section label="Console">
          <pre>{consoleLog}</pre>
        </Section>
      )}
      {report.userAgent && (
        <Section label="Browser">
          <p>{report.userAgent}</p>
        </Section>
      )}
    </article>
  );
}

/**
 * Takes any string, not only a `BugStatus`. The text goes into `data-status` too, where styles can
 * tell one status from another.
 */
export function StatusPill({ status }: { status: string }): ReactNode {
  return (
    <span className="bg-chip" data-status={status}>
      {status}
    </span>
  );
}

/**
 * The metadata may lack any of its fields. A missing surface leaves an empty cell, and missing
 * facts add no rows.
 */
export function TiravelFacts({ metadata }: { metadata: Partial<ReportMetadata> }): ReactNode {
  const { surface, emailVerified, from, facts = {} } = metadata;
  // Only an exact `true` counts as verified, so a missing value reads as typed. Facts follow the
  // fixed rows as text: `['a', 'b']` becomes `a, b`, and `3` becomes `3`.
  const rows = [
    ['Surface', String(surface ?? '')],
    ['Reply-to', emailVerified === true ? 'their account' : 'typed, not verified'],
    ...(from ? [['Sent from', from]] : []),
    ...Object.entries(facts).map(([name, fact]) => [
      name,
      Array.isArray(fact) ? fact.join(', ') : String(fact),
    ]),
  ];
  // Each pair needs one element to carry its key; `display: contents` takes that element out of
  // the layout, so the list arranges `dt` and `dd` directly.
  return (
    <Section label="Tiravel">
      <dl>
        {rows.map(([name, fact]) => (
          <div key={name} style={{ display: 'contents' }}>
            <dt>{name}</dt>
            <dd>{fact}</dd>
          </div>
        ))}
      </dl>
    </Section>
  );
}

export function Section({ label, children }: { label: string; children: ReactNode }): ReactNode {
  return (
    <section>
      <h3>{label}</h3>
      {children}
    </section>
  );
}

/**
 * The widest access wins. A report with all three flags set shows only the line about the shared
 * folder, and the consent to the account is named only when neither of the others holds.
 */
function accessOf({ accessConsent, allowPageAccess, sharedWithSupport }: BugReport): string {
  if (sharedWithSupport) return 'The page’s folder is shared with support, for editing';
  if (allowPageAccess) return 'Support may open the page';
  return accessConsent ? 'Support may look into the account' : 'None given';
}
