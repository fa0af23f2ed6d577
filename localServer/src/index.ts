export { DEMO_LOGIN, type LocalServer, type LocalServerOptions, startLocalServer } from './server';
export { signedInClient, type TestClient } from './testClient';
