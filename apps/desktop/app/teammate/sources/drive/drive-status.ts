// Whether files can be chosen from a Drive. The page says what its service offers; no setting of a Drive is built in.

interface DriveSettings {
  LX_DRIVE_CLIENT_ID?: unknown;
  LX_DRIVE_API_KEY?: unknown;
  LX_DRIVE_APP_ID?: unknown;
}

interface ToldByPage extends DriveSettings {
  drive?: unknown;
  /** The service has sample files in place of a real Drive, and needs no settings. */
  sample?: unknown;
}

const FORMS: Readonly<Record<keyof DriveSettings, RegExp>> = {
  LX_DRIVE_CLIENT_ID: /^\d+-[a-z\d]+\.apps\.googleusercontent\.com$/,
  LX_DRIVE_API_KEY: /^AIza[\w-]{35}$/,
  LX_DRIVE_APP_ID: /^\d{6,20}$/,
};

export interface DriveStatus {
  enabled: boolean;
  /** The settings without which there is no real one, by their names. */
  missing: string[];
}

export function driveStatus(): DriveStatus {
  const told = toldByPage();
  const missing = told?.sample === true ? [] : drivePickerMissing(told ?? {});
  return { enabled: drivePageServed() && missing.length === 0, missing };
}

/** Which of the three settings are missing or malformed. */
export function drivePickerMissing(settings: DriveSettings): string[] {
  return (Object.keys(FORMS) as (keyof DriveSettings)[]).filter((name) => {
    const value = settings[name];
    return typeof value !== 'string' || !FORMS[name].test(value.trim());
  });
}

/** The page says whether its service has the picker's page; one that says nothing goes by its build. */
export function drivePageServed(): boolean {
  const content = metaContent();
  if (!content) return typeof __TEAMMATE_DRIVE_PICKER__ !== 'undefined' && __TEAMMATE_DRIVE_PICKER__ === true;
  return toldByPage()?.drive === true;
}

declare const __TEAMMATE_DRIVE_PICKER__: unknown;

function metaContent(): string {
  return document.querySelector<HTMLMetaElement>('meta[name="lx-teammate"]')?.content ?? '';
}

function toldByPage(): ToldByPage | null {
  try {
    return Object(JSON.parse(metaContent()));
  } catch {
    return null;
  }
}
