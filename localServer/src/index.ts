export { DEMO_LOGIN, type LocalServer, startLocalServer } from './server';
