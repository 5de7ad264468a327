// How a sign-in that ran in the system's own browser comes back to the program around the app.

/** With the host "auth" and the answer in the query: `lumivex://auth?code=…`. */
export const NATIVE_AUTH_SCHEME = 'lumivex:';

/** The same as a web address, which the phone hands to the program that it belongs to. */
export const NATIVE_AUTH_RETURN_PATH = '/auth/native/return';
