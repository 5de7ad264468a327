// What a device is called where it is drawn: by what runs there, or else by what it does.
export type DeviceLabel =
  'iphone' | 'ipad' | 'android' | 'mac' | 'windows' | 'linux' | 'browser' | 'computer' | 'phone' | 'device';

const BY_PLATFORM: Partial<Record<string, DeviceLabel>> = {
  iphone: 'iphone',
  ios: 'iphone',
  ipad: 'ipad',
  android: 'android',
  windows: 'windows',
  win32: 'windows',
  linux: 'linux',
  web: 'browser',
};
const BY_KIND: Partial<Record<string, DeviceLabel>> = { agent: 'computer', client: 'phone' };

export function labelOf(platform: string, kind: string): DeviceLabel {
  // A tablet's browser says that it is a Mac.
  if (platform === 'mac' || platform === 'darwin') return kind === 'client' ? 'device' : 'mac';
  return BY_PLATFORM[platform] ?? BY_KIND[kind] ?? 'device';
}

export function isHandheld(label: DeviceLabel): boolean {
  return label === 'iphone' || label === 'android' || label === 'phone' || label === 'ipad';
}
