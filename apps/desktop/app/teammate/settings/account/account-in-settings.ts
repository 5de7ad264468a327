// What this area has in the person's settings.
import { learningStep } from '../../learning/sheet/learning-sheet.tsx';
import type { Steps } from '../stack/steps.ts';
import type { SettingsRows } from '../you/row-table.ts';
import { DeleteAccountRow } from './delete-account-row.tsx';
import { FindableRow } from './findable-row.tsx';
import { FirmsInYou } from './firms.tsx';
import { PasskeysRow } from './passkeys/passkeys-row.tsx';
import { PhoneRow } from './phone/phone-row.tsx';
import { ReportRow } from './report-row.tsx';
import { SignOutRow } from './sign-out-row.tsx';
import { YourDataRows } from './your-data.tsx';

export const accountRows: SettingsRows = {
  findable: FindableRow,
  firms: FirmsInYou,
  phone: PhoneRow,
  passkeys: PasskeysRow,
  learned: YourDataRows,
  report: ReportRow,
  signOut: SignOutRow,
  deleteAccount: DeleteAccountRow,
};

/** By name, or by the kind that stands before an id. */
export const accountSteps: Steps = { learning: learningStep };
