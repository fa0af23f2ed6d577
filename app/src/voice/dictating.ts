import { createObservableStore } from '@wemblix/client/state';

/** True while the user dictates a message. The microphone would pick up replies that are read aloud. */
export const dictating = createObservableStore(false);
