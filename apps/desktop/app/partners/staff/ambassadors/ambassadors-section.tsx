// The staff's section about ambassadors.
import type { ReactNode } from 'react';
import { StaffSection } from '../section/staff-section.tsx';
import { ActivitiesPanel } from './activities-panel.tsx';
import { AmbassadorsPanel } from './ambassadors-panel.tsx';
import { ApplicationsPanel } from './applications-panel.tsx';

/**
 * Names the views of the ambassadors' section and gives them to StaffSection as components, not as
 * rendered elements. The array is built once, outside the component, and so stays the same between
 * renders.
 */
const VIEWS = [
  { id: 'applications', label: 'Applications', Panel: ApplicationsPanel },
  { id: 'ambassadors', label: 'Ambassadors', Panel: AmbassadorsPanel },
  { id: 'activities', label: 'Activities', Panel: ActivitiesPanel },
];

export default function SysAdminAmbassadors(): ReactNode {
  return <StaffSection title="Ambassadors" views={VIEWS} />;
}
