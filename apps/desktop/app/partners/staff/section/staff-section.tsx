// A section of the staff's about one programme, with several views. Which one is open stands in the address.
import type { ReactNode } from 'react';
import { enumCodec, useUrlState } from '../../../admin/requests/url-state.ts';
import { pushAddress } from '../../../core/address/address-bar.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import '../list/staff-list.css';

export interface StaffView {
  id: string;
  label: string;
  Panel(): ReactNode;
}

export interface StaffSectionProps {
  title: string;
  /** The first one opens by itself. Always the same list. */
  views: readonly StaffView[];
}

export function StaffSection({ title, views }: StaffSectionProps): ReactNode {
  const [id] = useUrlState('view', viewCodec);
  const { Panel, ...view } = views.find((one) => one.id === id) ?? views[0]!;
  return (
    <div className="pst-section">
      <header>
        <h1>{title}</h1>
        {/* Another view has filters of its own. */}
        <Segments
          name="What is shown"
          options={views.map(({ id: own, label }) => ({ id: own, label }))}
          chosen={view.id}
          onChoose={(next) => pushAddress(`${location.pathname}?view=${next}`)}
        />
      </header>
      <Panel key={view.id} />
    </div>
  );
}

const viewCodec = enumCodec<string>([], '');
