export { ChangePassword as default } from '../../account/changePasswordScreen';
