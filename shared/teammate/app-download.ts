// Where the service's site has the program for a computer.

export const APP_DOWNLOADS = '/computer-app/';

/** Only Macs need the right one of two processor families. */
export function appDownloadHref(os: 'mac' | 'windows' | 'linux', macArch: 'arm64' | 'x64'): string {
  return `${APP_DOWNLOADS}${os}-${os === 'mac' ? macArch : 'x64'}`;
}
