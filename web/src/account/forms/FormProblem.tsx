import './forms.css'

/** Why a form was refused, right above the button that sends it. */
export function FormProblem({ children }: { children: string | undefined }) {
  if (!children) return null
  return (
    <p className="account-problem" role="alert">
      {children}
    </p>
  )
}
