export { jsonFields } from './fields';
export { createLatestQueue, type LatestQueue } from './latestQueue';
export { createListeners } from './listeners';
export { createObservableStore, type ObservableStore } from './observableStore';
export { createKeyedPromiseCache, type KeyedPromiseCache } from './promiseCache';
export { createQueuedSave, type QueuedSave, type QueuedSaveOptions } from './queuedSave';
export { createRefreshCoalescer, type RefreshCoalescer } from './refreshCoalescer';
export { isSameValue } from './sameValue';
export { createChatQueues, createSerialQueue, type SerialQueue } from './serialQueue';
