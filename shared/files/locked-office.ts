/** Whether an office file has a password: then it is no archive, but a container of the older kind with one sealed stream in it. */
export function isLockedOfficeFile(bytes: Uint8Array): boolean {
  const isContainer = [0xd0, 0xcf, 0x11, 0xe0].every((byte, at) => bytes[at] === byte);
  return isContainer && new TextDecoder('utf-16le').decode(bytes).includes('EncryptedPackage');
}
