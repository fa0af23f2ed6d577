export { findSwitchTarget } from './switchTarget';
