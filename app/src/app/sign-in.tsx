export { SignIn as default } from '../signIn/signInScreen';
