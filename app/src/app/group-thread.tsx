export { ThreadRoute as default } from '../thread/threadRouteGate';
