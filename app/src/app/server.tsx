export { ServerScreen as default } from '../signIn/serverScreen';
