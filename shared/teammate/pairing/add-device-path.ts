// Where the link of a pairing leads. By itself, as the app's start reads it and needs nothing of the keys behind it.
export const ADD_DEVICE_PATH = '/add-device';
