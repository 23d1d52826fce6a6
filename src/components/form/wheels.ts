/** The phone's wheels. They load when a picker opens for the first time. */
import 'vant/es/picker/index.css'

export { DatePicker as date } from 'vant/es/date-picker'
export { Picker as list } from 'vant/es/picker'
export { TimePicker as time } from 'vant/es/time-picker'
