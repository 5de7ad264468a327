// libsodium. Whoever imports this file waits until it is ready, and everything built on it is synchronous. Only
// code that is itself loaded when needed imports it: the library is half a megabyte.
import sodium from 'libsodium-wrappers-sumo';

await sodium.ready;

export { sodium };
