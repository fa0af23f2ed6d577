export { Language as default } from '../../account/languageScreen';
