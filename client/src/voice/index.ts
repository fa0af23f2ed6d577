export { speechFromBlocks } from './spokenBlocks';
