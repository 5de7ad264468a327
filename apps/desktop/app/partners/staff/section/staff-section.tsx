// A section of the staff's about one programme, with several views. Which one is open stands in the address.
import type { ReactNode } from 'react';
import { useUrlState } from '../../../admin/requests/url-state.ts';
import { pushAddress } from '../../../core/address/address-bar.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { textCodec } from '../list/staff-list.tsx';

export interface PanelProps {
  /** Staff have decided something: what stands above the views may have changed. */
  onChanged(): void;
}

export interface StaffView {
  id: string;
  label: string;
  Panel(props: PanelProps): ReactNode;
}

export interface StaffSectionProps {
  title: string;
  /** The first one opens by itself. Always the same list. */
  views: readonly StaffView[];
  /** Above each of them. */
  children?: ReactNode;
  onChanged?(): unknown;
}

export function StaffSection({ title, views, children, onChanged }: StaffSectionProps): ReactNode {
  const [id] = useUrlState('view', textCodec);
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
      {children}
      <Panel key={view.id} onChanged={() => void onChanged?.()} />
    </div>
  );
}
