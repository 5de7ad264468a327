// Where somebody is once they have signed out: the same place, without the settings that were open over it.

const SETTINGS_FRAGMENT = /^#(?:workspace-)?settings(?:\/|$)/i;

/** Null when the address can stay as it is. */
export function addressAfterLogout({
  pathname,
  search,
  hash,
}: Pick<Location, 'pathname' | 'search' | 'hash'>): string | null {
  const params = new URLSearchParams(search);
  const isSettings = SETTINGS_FRAGMENT.test(hash);
  if (!isSettings && !params.has('settings') && !params.has('wsSettings')) return null;
  params.delete('settings');
  params.delete('wsSettings');
  return pathname + (params.size > 0 ? `?${params}` : '') + (isSettings ? '' : hash);
}
