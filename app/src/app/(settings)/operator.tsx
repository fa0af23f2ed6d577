export { OperatorScreen as default } from '../../account/operatorScreen';
