export { DEMO_LOGIN, type LocalServer, type LocalServerOptions, startLocalServer } from './server';
export { somebodySpeaking } from './speaker';
export { signedInClient, type TestClient } from './testClient';
