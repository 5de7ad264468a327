// What the pages of partners are made of.
import { type ReactNode, useState } from 'react';
import { FormField } from '../core/form/form-field.tsx';
import { CountrySelect } from '../partners/form/country-select.tsx';
import { FilePickButton } from '../partners/form/file-pick-button.tsx';
import { SignatureField } from '../partners/form/signature-field.tsx';
import { UrlListEditor } from '../partners/form/url-list-editor.tsx';
import { MoneyStat } from '../partners/kit/money-stat.tsx';
import { PortalNote } from '../partners/kit/portal-note.tsx';
import { ProgramPageHeader } from '../partners/kit/program-page-header.tsx';
import { StatusPill } from '../partners/kit/status-badge.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * Each string is both the React key and the status given to its pill, so the entries have to stay
 * distinct. Their order here is the order on the page.
 */
const STATUSES = ['CHANGES_REQUESTED', 'APPROVED', 'DECLINED', 'WORKING', 'PAID', 'DRAFT'];

/**
 * All of this is fixed sample data except the form, which sits in a component of its own: what is
 * typed there draws FormPieces again and leaves the notes and sums above it alone.
 */
export function PartnerPieces(): ReactNode {
  return (
    <>
      <ProgramPageHeader />
      <KitRow name="How things stand">
        {STATUSES.map((status) => (
          <StatusPill key={status} status={status} />
        ))}
      </KitRow>
      <dl className="pk-stats">
        <MoneyStat label="Under way" value={['$170.00', '€120.00']} tone="plain" />
        <MoneyStat label="Waiting for approval" value={['$127.50']} tone="warn" />
        <MoneyStat label="Approved" value={['$85.00']} tone="good" />
        <MoneyStat label="Paid" value={['$85.00']} tone="accent" />
      </dl>
      <PortalNote title="You have applied for “A budget in ten minutes”. The answer will stand here." />
      <PortalNote tone="warn" title="Something has to change before we can decide:">
        Your card can’t be read.
      </PortalNote>
      <FormPieces />
    </>
  );
}

/**
 * FormField takes a function as its child and hands it `field`, which is spread onto the control
 * first. The props written after the spread win, so a `value` or `onChange` inside `field` would
 * be overridden by the ones kept here.
 */
function FormPieces(): ReactNode {
  // Starts empty, so `invalid={!country}` is true on the first drawing and the field shows its
  // invalid state until a country is chosen.
  const [country, setCountry] = useState('');
  // The editor gets this array and hands the next one to `setUrls`. React compares by identity, so
  // a change has to arrive as a new array to be drawn.
  const [urls, setUrls] = useState(['https://example.com/a-profile-with-quite-a-long-name']);
  const [name, setName] = useState('Dana Novak');
  return (
    <div className="pk-form">
      <FormField label="Country" required invalid={!country}>
        {(field) => <CountrySelect {...field} value={country} onChange={setCountry} />}
      </FormField>
      <FormField label="Identity card" hint="A picture or a PDF, at most 10 MB.">
        {(field) => <FilePickButton {...field} label="Choose a file" accept="image/*" onPick={() => {}} />}
      </FormField>
      <FormField label="Profiles" wide>
        {(field) => (
          <UrlListEditor
            {...field}
            urls={urls}
            placeholder="example.com/you"
            addLabel="Add"
            onChange={setUrls}
          />
        )}
      </FormField>
      <FormField label="Your name as a signature" required wide>
        {(field) => <SignatureField {...field} value={name} onChange={setName} />}
      </FormField>
    </div>
  );
}
