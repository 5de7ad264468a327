// What one person gets without asking, over their thread.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Sheet } from '../../settings/sheets/sheet.tsx';
import { WithoutAskingForPerson } from './for-person.tsx';

export interface PersonSheetProps {
  personId: string;
  name: string;
  onClose(): void;
}

export function PersonSheet({ personId, name, onClose }: PersonSheetProps): ReactNode {
  const { t, locale } = useTranslation();
  return (
    <Sheet title={name} testId="person-grants" onClose={onClose}>
      <WithoutAskingForPerson t={t} locale={locale} personId={personId} name={name} />
    </Sheet>
  );
}
