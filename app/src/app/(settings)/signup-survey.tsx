export { SignupSurvey as default } from '../../account/signupSurveyScreen';
