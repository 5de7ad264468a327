// The authenticated cipher of everything that is sealed here.
import { scratchSecretbox } from './scratch-secretbox.ts';
import { sodium } from './sodium.ts';

export {
  SECRETBOX_KEY_BYTES,
  SECRETBOX_NONCE_BYTES,
  SECRETBOX_TAG_BYTES,
  type Secretbox,
} from './scratch-secretbox.ts';

export const naclSecretbox = scratchSecretbox('libsodium', sodium, Promise.resolve());
