// The calls of the service behind Vyr's panel. Whoever only asks whether they can be answered needs nothing else of it.

/** Makes something new in a folder. */
export const CREATE_CALL = 'chat.file-create';
/** Changes what is there. */
export const EDIT_CALL = 'chat.file-edit';
