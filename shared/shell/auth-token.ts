// Where a window keeps the person's sign-in token: the name of its entry in local storage.

export const TOKEN_KEY = 'veskarune_token';

/** What the view of the local workspace keeps there, so that the app finds a token: the local API asks for none. */
export const LOCAL_PRESENCE_TOKEN = 'desk-presence';
