// What may lie on the stack of sheets. The names stand in addresses, so an old one stays known when its section has moved.

/** Of the person's own settings, in the order in which they stand. */
export const SETTINGS_TABS = ['sharing', 'devices', 'computer', 'shortcuts', 'account'] as const;

export type SettingsTab = (typeof SETTINGS_TABS)[number];

export const SETTINGS_SECTIONS: readonly string[] = [...SETTINGS_TABS, 'labs', 'photo-people'];

/** Where what stood in a section of its own is now. */
export const MOVED_SECTIONS: Readonly<Record<string, SettingsTab>> = {
  alerts: 'computer',
  passkeys: 'account',
  phone: 'account',
  folders: 'sharing',
};

/** Null for a section that is a step of its own. */
export function tabOf(section: string): SettingsTab | null {
  return SETTINGS_TABS.find((tab) => tab === section) ?? MOVED_SECTIONS[section] ?? null;
}

/** Steps that need no more than their name. */
export const PLAIN: ReadonlySet<string> = new Set([
  'people',
  'teams',
  'invite',
  'confirm-delete-account',
  'confirm-older',
  'learning',
]);

/** Steps about somebody or something: "person:ID". */
export const WITH_ID: ReadonlySet<string> = new Set([
  'person',
  'make-owner',
  'confirm-group',
  'confirm-block',
  'photo-person',
]);

const ID_RE = /^[\w.:-]{1,80}$/;

export function validStep(name: string): boolean {
  if (PLAIN.has(name)) return true;
  const { kind, id } = readStep(name);
  if (id === null) return false;
  if (kind === 'settings') return SETTINGS_SECTIONS.includes(id) || Object.hasOwn(MOVED_SECTIONS, id);
  return WITH_ID.has(kind) && ID_RE.test(id);
}

/** What stands before the first ":", and after it. */
export function readStep(name: string): { kind: string; id: string | null } {
  const end = name.indexOf(':');
  return end < 0 ? { kind: name, id: null } : { kind: name.slice(0, end), id: name.slice(end + 1) };
}
