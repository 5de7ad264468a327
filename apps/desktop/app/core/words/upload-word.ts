// In the workspace on this computer nothing is uploaded anywhere: files are added.
import { isLocalContext } from '../host/host.ts';

/** The key under which a text about uploading is read in this window. */
export function uploadWord(key: string): string {
  return (isLocalContext() && ON_THIS_COMPUTER[key]) || key;
}

const ON_THIS_COMPUTER: Record<string, string> = {
  'drive.uploadFiles': 'drive.addFiles',
  'upload.title': 'upload.titleLocal',
  'upload.start': 'upload.startLocal',
};
